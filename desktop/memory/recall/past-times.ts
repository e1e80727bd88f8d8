import { DAY_MS } from '#base/clock/clock.js';
import type { TimeSpan } from './asked-time.js';

/** In lower case without accents, from spring to winter. */
const SEASONS = [
  'spring|fruhling|fruhjahr|printemps|primavera',
  'summer|sommer|ete|verano|estate',
  'autumn|fall|herbst|automne|otono|autunno',
  'winter|hiver|invierno|inverno',
];
const ANY_SEASON = SEASONS.join('|');
const LAST_SEASON = new RegExp(
  ` (?:(last|letzte[ns]?|vergangenen|vorletzten) (${ANY_SEASON})|(${ANY_SEASON}) (before last|dernier|avant-dernier|pasad[oa]|scors[oa])) `,
);
const ONE_BEFORE = new Set(['vorletzten', 'before last', 'avant-dernier']);

const NUMBERS = [
  'a an one ein einem einer un une una uno',
  'two zwei deux dos due',
  'three drei trois tres tre',
  'four vier quatre cuatro quattro',
  'five funf cinq cinco cinque',
  'six sechs seis sei',
].map((words) => words.split(' '));
/** Some languages have another form for few than for many. */
const PLURALS = [1, 2, 5];
/** Stands for any number. */
const COUNT = '#';
const UNIT_DAYS = { day: 1, week: 7, month: 30.4, year: 365.25 };
/** "A year ago" may be some months off. */
const MAX_DEVIATION_DAYS = 90;

/** "last spring", "the summer before last": seasons that are over. */
export function findSeason(text: string, now: Date): TimeSpan | undefined {
  const [, before, season = '', otherSeason = '', after] = LAST_SEASON.exec(text) ?? [];
  const place = SEASONS.findIndex((names) => names.split('|').includes(season || otherSeason));
  if (place < 0) return undefined;
  const spanOf = (year: number) => ({
    from: new Date(year, 2 + 3 * place).getTime(),
    to: new Date(year, 5 + 3 * place).getTime(),
  });
  // A winter ends in the next year.
  const years = [0, 1, 2].map((back) => now.getFullYear() - back);
  const lastYear = years.find((year) => spanOf(year).to <= now.getTime())!;
  return spanOf(lastYear - Number(ONE_BEFORE.has(before ?? after ?? '')));
}

/** "a year ago", "vor drei Wochen"; `phrases` are those of `listAgoPhrases`. */
export function findAgo(text: string, phrases: ReadonlyMap<string, number>, now: Date): TimeSpan | undefined {
  const counts: number[] = [];
  const words = text.split(' ').map((word) => {
    const place = NUMBERS.findIndex((numbers) => numbers.includes(word));
    const count = place < 0 ? Number(word || Number.NaN) : place + 1;
    if (!Number.isInteger(count)) return word;
    counts.push(count);
    return COUNT;
  });
  const counted = words.join(' ');
  for (const [phrase, unitDays] of phrases) {
    const place = counted.indexOf(` ${phrase} `);
    if (place < 0) continue;
    const days = unitDays * counts[counted.slice(0, place).split(COUNT).length - 1]!;
    const middle = now.getTime() - days * DAY_MS;
    const deviation = Math.min(MAX_DEVIATION_DAYS, unitDays / 2) * DAY_MS;
    return { from: middle - deviation, to: middle + deviation };
  }
  return undefined;
}

/** How a language says it, with the days of the unit. */
export function listAgoPhrases(language: string, fold: (text: string) => string): [string, number][] {
  const format = new Intl.RelativeTimeFormat(language, { numeric: 'always' });
  return Object.entries(UNIT_DAYS).flatMap(([unit, days]) =>
    PLURALS.map((count): [string, number] => [
      fold(format.format(-count, unit as keyof typeof UNIT_DAYS)).replace(`${count}`, COUNT),
      days,
    ]),
  );
}
