import { readXml } from './read-xml.js';

/** By their places on the axis, which are numbers. */
type Values = Record<string, string>;
type Series = { name: string; titles: Values; values: Values };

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
  let place = '';
  let format = '';
  let element = '';
  readXml(xml, {
    open(name, { idx = '', formatCode }) {
      element = name;
      if (name === 'ser' || name === 'data') series.push({ name: '', titles: {}, values: {} });
      else if (name === 'pt') place = idx;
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

  const titles = series.find((each) => Object.keys(each.titles).length > 0)?.titles ?? {};
  const columns = [titles, ...series.map(({ values }) => values)];
  const places = Object.keys(Object.assign({}, ...columns));
  const rows = places.map((each) => columns.map((column) => column[each]));
  return [words, ['', ...series.map(({ name }) => name)], ...rows]
    .map((cells, line) => cells.map((cell) => cell ?? '').join(line === 0 ? '\n' : '\t'))
    .filter((line) => line.trim())
    .join('\n');
}

/** What a format shows as it stands, such as "years", and its colours. */
const LITERAL = /"[^"]*"|\\.|\[[^\]]*\]/g;
/** "d. mmm" and "yyyymmdd", but neither "Standard" nor the minutes of "h:mm". */
const DATE = /\b[dmy]*(?:d|y|mmm)[dmy]*\b/i;

/** The values are kept as numbers, also percentages and days. */
function formatValue(text: string, code: string): string {
  const format = code.replace(LITERAL, '');
  const number = Number(text);
  if (Number.isNaN(number)) return text;
  if (format.includes('%')) return `${Number((number * 100).toPrecision(6))}%`;
  if (DATE.test(format)) return new Date(FIRST_DAY + number * DAY_MS).toISOString().slice(0, 10);
  return String(Number(number.toPrecision(12)));
}
