/** A document can have millions of pieces, which take far more memory than their text. */
const PIECES_AT_ONCE = 10_000;

export type TextWriter = ReturnType<typeof createTextWriter>;

/** Puts a document's text together: paragraphs as lines, and the cells of a row in one line with tabs between them. */
export function createTextWriter() {
  const texts: string[] = [];
  let pieces: string[] = [];
  /** Where the text of the innermost cell begins. One with a table in it is no cell of a line. */
  let cellStart: number | null = null;

  function add(piece: string): void {
    const isThirdBreak = piece === '\n' && pieces.at(-1) === '\n' && pieces.at(-2) === '\n';
    if (piece === '' || isThirdBreak) return;
    if (pieces.length === PIECES_AT_ONCE) joinPieces();
    pieces.push(piece);
  }

  function joinPieces(): void {
    if (pieces.length > 0) texts.push(pieces.join(''));
    pieces = [];
  }

  return {
    add,
    openCell() {
      joinPieces();
      cellStart = texts.length;
    },
    closeCell() {
      if (cellStart === null) return;
      joinPieces();
      add(`${joinParagraphs(texts.splice(cellStart).join(''))}\t`);
      cellStart = null;
    },
    endRow() {
      const last = pieces.at(-1);
      if (last?.endsWith('\t')) pieces[pieces.length - 1] = last.slice(0, -1);
      add('\n');
    },
    end(): string {
      joinPieces();
      return texts.join('');
    },
  };
}

/** The paragraphs of a cell would tear its row apart. */
function joinParagraphs(cell: string): string {
  const lines = cell.split('\n').map((line) => line.trim());
  return lines.filter(Boolean).join(' ');
}
