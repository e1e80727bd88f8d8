const DATE = [
  String.raw`\p{L}{3,4}\.?\s\d{1,2},\s\d{4}`, // Oct 2, 2026
  String.raw`\d{1,2}\s(?:de\s)?\p{L}{3,4}\.?\s(?:de\s)?\d{4}`, // 2 Oct 2026, 2 de out. de 2026
  String.raw`\d{1,2}\.\d{1,2}\.\d{4}`, // 02.10.2026
  String.raw`\d{4}/\d{1,2}/\d{1,2}`, // 2026/10/02
].join('|');
const CLOCK = String.raw`(?<hour>\d{1,2}):(?<minute>\d{2}):(?<second>\d{2})(?:\s*(?<half>[AP]M))?`;
const ZONE = String.raw`(?<zone>[A-Z]{2,5})(?:(?<sign>[+−-])(?<hours>\d{1,2})(?::?(?<minutes>\d{2}))?)?`;
const TIME = String.raw`(?<date>${DATE}),?\s+${CLOCK}\s+${ZONE}(?=\s*(?:<|$))`;

const TIME_LINE = new RegExp(String.raw`(?<=(?:^|>)\s*)${TIME}`, 'u');
/** Only where no line is one: the prompt may tell times as well. */
const TIME_AT_LINE_END = new RegExp(TIME, 'u');

/** By their first three letters, in English and Portuguese. */
const MONTHS = [
  ['jan'],
  ['feb', 'fev'],
  ['mar'],
  ['apr', 'abr'],
  ['may', 'mai'],
  ['jun'],
  ['jul'],
  ['aug', 'ago'],
  ['sep', 'set'],
  ['oct', 'out'],
  ['nov'],
  ['dec', 'dez'],
];

/** Hours ahead of UTC. Of zones that share a name, the most used comes first. */
const ZONES: [hours: number, names: string][] = [
  [5.5, 'IST'],
  [-10, 'HST'],
  [-9, 'AKST'],
  [-8, 'PST AKDT'],
  [-7, 'PDT MST'],
  [-6, 'CST MDT'],
  [-5, 'EST CDT'],
  [-4, 'EDT AST CLT'],
  [-3.5, 'NST'],
  [-3, 'BRT ART ADT CLST'],
  [-2.5, 'NDT'],
  [-2, 'BRST'],
  [0, 'GMT UTC WET'],
  [1, 'BST CET MEZ WEST WAT IST'],
  [2, 'CEST MESZ EET OEZ CAT SAST IST'],
  [3, 'EEST OESZ MSK IDT EAT AST'],
  [4, 'GST'],
  [5, 'PKT'],
  [6, 'BST'],
  [7, 'ICT WIB'],
  [8, 'CST SGT HKT AWST PST'],
  [9, 'JST KST'],
  [9.5, 'ACST'],
  [10, 'AEST'],
  [10.5, 'ACDT'],
  [11, 'AEDT'],
  [12, 'NZST'],
  [13, 'NZDT'],
];

/** The time of a card, with what stands before and after it. Throws when it tells none in a known form. */
export function splitAtTime(html: string) {
  const match = TIME_LINE.exec(html) ?? TIME_AT_LINE_END.exec(html);
  if (!match) throw new Error('The card tells no time in a known form');
  const [text] = match;
  const time = readTime(match.groups!);
  if (Number.isNaN(time)) throw new Error(`"${text}" is no time that can be read`);
  return {
    before: html.slice(0, match.index),
    timestamp: new Date(time).toISOString(),
    after: html.slice(match.index + text.length),
  };
}

function readTime({ date = '', hour, minute, second, half, ...zone }: Record<string, string>): number {
  const [year, month, day] = readDate(date);
  const hourOfDay = half ? (Number(hour) % 12) + (half === 'PM' ? 12 : 0) : Number(hour);
  const local = Date.UTC(year, month, day, hourOfDay, Number(minute), Number(second));
  return local - findOffset(zone, local) * 3_600_000;
}

function readDate(date: string): [year: number, month: number, day: number] {
  const [first = 0, second = 0, third = 0] = date.match(/\d+/g)!.map(Number);
  const word = /\p{L}{3}/u.exec(date)?.[0].toLowerCase();
  if (word) return [second, findMonth(word), first];
  return date.includes('/') ? [first, second - 1, third] : [third, second - 1, first];
}

function findMonth(word: string): number {
  const month = MONTHS.findIndex((names) => names.includes(word));
  return month < 0 ? Number.NaN : month;
}

function findOffset(
  { zone = '', sign, hours, minutes = '0' }: Record<string, string>,
  local: number,
): number {
  if (sign) return (sign === '+' ? 1 : -1) * (Number(hours) + Number(minutes) / 60);
  const offsets = ZONES.filter(([, names]) => names.split(' ').includes(zone)).map(([offset]) => offset);
  const own = -new Date(local).getTimezoneOffset() / 60;
  return offsets.includes(own) ? own : (offsets[0] ?? Number.NaN);
}
