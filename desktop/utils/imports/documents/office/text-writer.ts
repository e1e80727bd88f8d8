/** A document can have millions of pieces, which take far more memory than their text. */
const PIECES_AT_ONCE = 10_000;
const MOST_CELLS = 100;
/** How many letters all repeated cells may add: a small file can claim gigabytes. */
const MOST_REPEATED = 10_000_000;

export type TextWriter = ReturnType<typeof createTextWriter>;

/** Puts a document's text together: paragraphs as lines, and the cells of a row in one line with tabs between them. */
export function createTextWriter() {
  const texts: string[] = [];
  let pieces: string[] = [];
  /** Where the text of the innermost cell begins. One with a table in it is no cell of a line. */
  let cellStart: number | null = null;
  let repeatedLetters = 0;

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
    /** It may span several columns, or stand for several cells that say the same. */
    closeCell({ span = 1, times = 1 } = {}) {
      if (cellStart === null) return;
      joinPieces();
      const text = joinParagraphs(texts.splice(cellStart).join(''));
      const cell = text + '\t'.repeat(limitCells(span));
      repeatedLetters += cell.length * (limitCells(times) - 1);
      add(repeatedLetters > MOST_REPEATED ? cell : cell.repeat(limitCells(times)));
      cellStart = null;
    },
    endRow() {
      const last = pieces.at(-1);
      // Spreadsheets go on with empty cells to the end of the world.
      if (last?.endsWith('\t')) pieces[pieces.length - 1] = /^\t\t+$/.test(last) ? '' : last.slice(0, -1);
      add('\n');
    },
    end(): string {
      joinPieces();
      return texts.join('');
    },
  };
}

/** Any number can be written in a file. */
function limitCells(count: number): number {
  return Math.max(1, Math.min(Math.trunc(count) || 1, MOST_CELLS));
}

/** The paragraphs of a cell would tear its row apart. */
function joinParagraphs(cell: string): string {
  const lines = cell.split('\n').map((line) => line.trim());
  return lines.filter(Boolean).join(' ');
}
