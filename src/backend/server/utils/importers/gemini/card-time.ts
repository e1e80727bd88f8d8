/*
 * Finds the time in the HTML of a card and cuts the card in two around it. A pattern finds date,
 * clock and zone, readDate orders the date, and addClock turns them into an instant in UTC. What
 * cannot be read becomes NaN on the way, and readMatch answers that with undefined, so that
 * splitAtTime can try another form or throw.
 */
import { addClock } from './card-clock.js';
import { findForeignTime } from './foreign-time.js';

const DATE = [
  String.raw`\p{L}{3,4}\.?\s\d{1,2},\s\d{4}`, // Oct 2, 2026
  String.raw`\d{1,2}\s(?:de\s)?\p{L}{3,4}\.?\s(?:de\s)?\d{4}`, // 2 Oct 2026, 2 de out. de 2026
  String.raw`\d{1,2}\.\d{1,2}\.\d{4}`, // 02.10.2026
  String.raw`\d{4}/\d{1,2}/\d{1,2}`, // 2026/10/02
].join('|');
const CLOCK = String.raw`(?<hour>\d{1,2}):(?<minute>\d{2}):(?<second>\d{2})(?:\s*(?<half>[AP]M))?`;
/**
 * With a sign the offset counts and not the name: "GMT+5:30" is 5.5 hours ahead.
 */
const ZONE = String.raw`(?<zone>[A-Z]{2,5})(?:(?<sign>[+−-])(?<hours>\d{1,2})(?::?(?<minutes>\d{2}))?)?`;
const TIME = String.raw`(?<date>${DATE}),?\s+${CLOCK}\s+${ZONE}(?=\s*(?:<|$))`;

/**
 * The first lookahead lets the lookbehind run only where a date could begin.
 */
const TIME_LINE = new RegExp(String.raw`(?=[\p{L}\d])(?<=(?:^|>)\s*)${TIME}`, 'u');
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

type FoundTime = { index: number; text: string; time: number };

/** The time of a card, with what stands before and after it. Throws when it tells none in a known form. */
export function splitAtTime(html: string) {
  const line = TIME_LINE.exec(html);
  // A line that looks like a time but cannot be read rules out the last form, which might take a
  // time from the prompt instead.
  const found =
    readMatch(line) ?? findForeignTime(html) ?? (line ? undefined : readMatch(TIME_AT_LINE_END.exec(html)));
  if (!found) {
    throw new Error(
      line ? `"${line[0]}" is no time that can be read` : 'The card tells no time in a known form',
    );
  }
  const { index, text, time } = found;
  return {
    before: html.slice(0, index),
    timestamp: new Date(time).toISOString(),
    after: html.slice(index + text.length),
  };
}

function readMatch(match: RegExpExecArray | null): FoundTime | undefined {
  if (!match) return undefined;
  const { date = '', half, ...clock } = match.groups!;
  const [year, month, day] = readDate(date);
  // "Oct 2, 2026, 6:05:00 PM CEST" gives 18:05 less two hours, so 16:05 UTC.
  const time = addClock(Date.UTC(year, month, day), clock, half as 'AM' | 'PM' | undefined);
  return Number.isNaN(time) ? undefined : { index: match.index, text: match[0], time };
}

function readDate(date: string): [year: number, month: number, day: number] {
  // With a month in letters there are two numbers, day and year, in either word order. Months
  // count from 0, as Date.UTC expects: "02.10.2026" gives 2026, 9, 2.
  const [first = 0, second = 0, third = 0] = date.match(/\d+/g)!.map(Number);
  const word = /\p{L}{3}/u.exec(date)?.[0].toLowerCase();
  if (word) return [second, findMonth(word), first];
  return date.includes('/') ? [first, second - 1, third] : [third, second - 1, first];
}

function findMonth(word: string): number {
  const month = MONTHS.findIndex((names) => names.includes(word));
  // Date.UTC would take -1 for December of the year before.
  return month < 0 ? Number.NaN : month;
}
