import { readXml } from './read-xml.js';

/** What stands at each place of the axis. */
type Series = { name: string; titles: string[]; values: string[] };

const PARTS: Record<string, keyof Series> = {
  tx: 'name',
  cat: 'titles',
  xVal: 'titles',
  strDim: 'titles',
  val: 'values',
  yVal: 'values',
  numDim: 'values',
};

const DAY_MS = 86_400_000;
/** Spreadsheets count the days from the end of 1899. */
const FIRST_DAY = Date.UTC(1899, 11, 30);

/** The titles of a chart, and a table of its values as they were when it was saved. */
export function readChartText(xml: string): string {
  const words: string[] = [];
  const series: Series[] = [];
  let part: keyof Series | undefined;
  let place = 0;
  let format = '';
  let element = '';
  readXml(xml, {
    open(name, { idx, formatCode }) {
      element = name;
      if (name === 'ser' || name === 'data') series.push({ name: '', titles: [], values: [] });
      else if (name === 'pt') place = Number(idx);
      if (Object.hasOwn(PARTS, name)) {
        part = PARTS[name];
        format = '';
      }
      format = formatCode ?? format;
      // Where the values come from.
      return name !== 'f';
    },
    close(name) {
      element = '';
      if (Object.hasOwn(PARTS, name)) part = undefined;
    },
    text(text) {
      const open = series.at(-1);
      if (element === 't') words.push(text);
      else if (element === 'formatCode') format = text;
      else if (!open || !part || !text.trim()) return;
      else if (part === 'name') open.name += text;
      // The groups of titles come after these.
      else open[part][place] = [formatValue(text, format), open[part][place]].filter(Boolean).join(' ');
    },
  });

  const titles = series.find((each) => each.titles.length > 0)?.titles ?? [];
  const length = Math.max(titles.length, ...series.map(({ values }) => values.length));
  const rows = Array.from({ length }, (_, row) => [titles[row], ...series.map(({ values }) => values[row])]);
  return [words, ['', ...series.map(({ name }) => name)], ...rows]
    .map((cells, line) => cells.map((cell) => cell ?? '').join(line === 0 ? '\n' : '\t'))
    .filter((line) => line.trim())
    .join('\n');
}

/** The values are kept as numbers, also percentages and days. */
function formatValue(text: string, format: string): string {
  const number = Number(text);
  if (Number.isNaN(number)) return text;
  if (format.includes('%')) return `${Number((number * 100).toPrecision(6))}%`;
  if (/y/i.test(format)) return new Date(FIRST_DAY + number * DAY_MS).toISOString().slice(0, 10);
  return String(Number(number.toPrecision(12)));
}
