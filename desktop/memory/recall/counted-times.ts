import { DAY_MS } from '#shared/values/durations.js';
import type { TimeSpan } from './asked-time.js';
import { startOf } from './past-times.js';

/** In lower case without accents. */
const NUMBERS = [
  // No "an", which only stands before "hour": in French it is the year.
  'a one ein einem einer un une una uno um uma',
  'two zwei deux dos due dois duas',
  'three drei trois tres tre',
  'four vier quatre cuatro quattro quatro',
  'five funf cinq cinco cinque',
  'six sechs seis sei',
].map((words) => words.split(' '));
const A_COUPLE = / (?:a )?couple of /g;
const SOME =
  / (?:a few|several|some|ein paar|einigen|quelques|unos|unas|algunos|algunas|alcuni|alcune|alguns) /g;
/** Its "a" is no number. */
const joinIlYA = (text: string) => text.replace('il y a ', 'il-y-a ');
/** "Two nights ago", "a fortnight ago". */
const NIGHTS_AGO = / nights? ago /;
const FORTNIGHT = / (?:a )?fortnight ago /;
/** "In the last three days", "in the past week": up to now. */
const RECENTLY =
  / (?:last|past|letzte|dernier[es]*|ultim[oai]s?) (?:# )?(?:(days?|tagen?|jours|dias|giorni)|(weeks?|wochen?|semaines?|semanas?|settiman[ae])|(months?|monaten?|mois|mes|meses|mesi)) /;
const ONE = { least: 1, most: 1 };
const FEW = { least: 2, most: 6 };
/** Some languages have another form for few than for many. */
const PLURALS = [1, 2, 5];
/** Stands for any number. */
const COUNT = '#';
const UNIT_DAYS = { day: 1, week: 7, month: 30.4, year: 365.25 };
/** "A year ago" may be some months off. */
const MAX_DEVIATION_DAYS = 90;

/** "a year ago", "vor drei Wochen"; `phrases` are those of `listAgoPhrases`. */
export function findAgo(text: string, phrases: ReadonlyMap<string, number>, now: Date): TimeSpan | undefined {
  const counts: (typeof FEW)[] = [];
  const words = joinIlYA(text)
    .replace(NIGHTS_AGO, ' days ago ')
    .replace(FORTNIGHT, ' 2 weeks ago ')
    .replaceAll(A_COUPLE, ' two ')
    .replaceAll(SOME, ' few ')
    .split(' ')
    .map((word) => {
      const place = NUMBERS.findIndex((numbers) => numbers.includes(word));
      const count = place < 0 ? Number(word || Number.NaN) : place + 1;
      if (word !== 'few' && !Number.isInteger(count)) return word;
      counts.push(word === 'few' ? FEW : { least: count, most: count });
      return COUNT;
    });
  const counted = words.join(' ');
  for (const [phrase, unitDays] of phrases) {
    const place = counted.indexOf(` ${phrase} `);
    if (place < 0) continue;
    const { least, most } = counts[counted.slice(0, place).split(COUNT).length - 1]!;
    // From morning to night, whenever it is asked.
    if (unitDays === 1) {
      return { from: startOf('day', now, most).getTime(), to: startOf('day', now, least - 1).getTime() };
    }
    const deviationDays = Math.min(MAX_DEVIATION_DAYS, unitDays / 2);
    return {
      from: now.getTime() - (unitDays * most + deviationDays) * DAY_MS,
      to: now.getTime() - (unitDays * least - deviationDays) * DAY_MS,
    };
  }
  const [recently, , weeks, months] = RECENTLY.exec(counted) ?? [];
  if (!recently) return undefined;
  const place = counted.indexOf(recently) + recently.indexOf(COUNT);
  const { most } = recently.includes(COUNT) ? counts[counted.slice(0, place).split(COUNT).length - 1]! : ONE;
  const days = most * (months ? UNIT_DAYS.month : weeks ? UNIT_DAYS.week : UNIT_DAYS.day);
  return { from: startOf('day', now, Math.round(days)).getTime(), to: now.getTime() };
}

/** How a language says it, with the days of the unit. */
export function listAgoPhrases(language: string, fold: (text: string) => string): [string, number][] {
  const format = new Intl.RelativeTimeFormat(language, { numeric: 'always' });
  return Object.entries(UNIT_DAYS).flatMap(([unit, days]) =>
    PLURALS.map((count): [string, number] => [
      joinIlYA(fold(format.format(-count, unit as keyof typeof UNIT_DAYS)).replace(`${count}`, COUNT)),
      days,
    ]),
  );
}
