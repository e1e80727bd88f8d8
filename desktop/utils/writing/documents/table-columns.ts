export type CellText = { text: string; isBold: boolean };

type TableColumns = {
  /** What each column gets of the table's width; all together are 1. */
  shares: number[];
  /** How much smaller the letters have to be than in the text around. */
  scale: number;
  /** Whether a page is too narrow for each cell to have its text on one line. */
  isFull: boolean;
};

/** So many letters of the usual size stand on a line of a page. */
const LINE_LENGTH = 76;
const CELL_MARGIN = 1.9;
/** How much wider bold letters are, which titles always have. */
const BOLD = 1.15;
/** Where only words would be broken, and where figures would. */
const SMALLEST_SCALE = 0.7;
const SMALLEST_FIGURES = 0.4;
/** From here on, text is no harder to read on several lines. */
const LONGEST_LINE = 60;
/** What a cell says in the place of a picture, to keep room for it. */
export const PICTURE_WORD = 'x'.repeat(16);

/** Gives columns the room that their words and figures need: "1,204.50" on two lines would be two numbers. */
export function fitColumns(rows: CellText[][]): TableColumns {
  const count = Math.max(0, ...rows.map(({ length }) => length));
  const columns = Array.from({ length: count }, (_, place) => {
    const cells = rows.map((cells) => cells[place] ?? { text: '', isBold: false });
    const length = Math.max(1, ...cells.map(({ text }) => measure(text)));
    const longest = (kind?: RegExp) =>
      Math.max(
        1,
        ...cells.map(
          ({ text, isBold }, row) => measureLongestWord(text, kind) * (isBold || row === 0 ? BOLD : 1),
        ),
      );
    return {
      length: CELL_MARGIN + length,
      word: CELL_MARGIN + longest(),
      figure: CELL_MARGIN + longest(/\d/),
      line: CELL_MARGIN + Math.min(length, LONGEST_LINE),
    };
  });
  const words = sum(columns.map(({ word }) => word));
  const lines = sum(columns.map(({ line }) => line));
  const isFull = sum(columns.map(({ length }) => length)) > LINE_LENGTH;
  const figures = sum(columns.map(({ figure }) => figure));
  const smallest = Math.min(SMALLEST_SCALE, Math.max(SMALLEST_FIGURES, LINE_LENGTH / figures));
  const scale = Math.min(1, Math.max(smallest, LINE_LENGTH / words));
  const room = isFull ? LINE_LENGTH / scale : lines;
  const longest = findLongest(
    columns.map(({ word }) => word),
    room,
  );
  const spare = Math.max(0, room - words) / Math.max(1, lines - words);
  const widths = columns.map(({ word, line }) => Math.min(word, longest) + spare * Math.max(0, line - word));
  return { shares: widths.map((width) => width / sum(widths)), scale, isFull };
}

/** How long a word may be: where they do not all find room, the longest ones are broken, and figures stay whole. */
function findLongest(words: number[], room: number): number {
  let rest = room;
  for (const [index, word] of words.toSorted((one, other) => one - other).entries()) {
    const share = rest / (words.length - index);
    if (word > share) return share;
    rest -= word;
  }
  return room;
}

/** Where a line may end: neither before nor behind the sign of a currency or of percent, nor at a blank that holds words. */
const WORD_END =
  /(?<!\p{Sc})[^\S\u00a0\u202f]+(?![\p{Sc}%‰])|(?<=[-/])|(?<=[\u2e80-\u9fff\uac00-\ud7af\uff00-\uffef])/u;

function measureLongestWord(text: string, kind = /./): number {
  const words = text.split(WORD_END);
  return Math.max(0, ...words.filter((word) => kind.test(word)).map(measure));
}

/** In usual letters: Chinese, Japanese and Korean ones are twice as wide, capitals a little wider, and stops narrow. */
function measure(text: string): number {
  const count = (letters: RegExp) => text.match(letters)?.length ?? 0;
  const wide = count(/[\u2e80-\u9fff\uac00-\ud7af\uff00-\uffef]/g);
  return text.length + wide + count(/\p{Lu}/gu) / 4 - count(/[.,:;'’ ]/g) / 2;
}

function sum(numbers: number[]): number {
  return numbers.reduce((total, number) => total + number, 0);
}
