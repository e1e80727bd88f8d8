import { type MemoryEntry, timeOf } from '#store/records/memory-entry.js';
import { foldText } from '#store/words/fold-letters.js';
import { findAgo, findSeason, listAgoPhrases } from './past-times.js';

/** In milliseconds; `to` no longer belongs to it. */
export type TimeSpan = { from: number; to: number };

type Unit = 'day' | 'week' | 'month' | 'year';

const UNITS: Unit[] = ['day', 'week', 'month', 'year'];
/** Those whose names of times are known. */
const LANGUAGES = 'en de fr es it pt nl sv da nb fi pl cs ru uk tr'.split(' ');

type TimeNames = {
  /** The months as each language writes them: "May" is one, "may" is not. */
  months: Map<string, number>;
  /** "yesterday", "letzte Woche" and the like. */
  pastUnits: Map<string, Unit>;
  /** "# weeks ago", with the days of the unit. */
  agoPhrases: Map<string, number>;
};

let knownNames: TimeNames | undefined;

/** The time in the past that a question asks about, if it names one. */
export function findAskedTime(question: string, now: Date): TimeSpan | undefined {
  knownNames ??= readTimeNames();
  const { months, pastUnits, agoPhrases } = knownNames;
  const text = ` ${foldText(question).replaceAll(/[^\p{L}\p{N}-]+/gu, ' ')} `;
  for (const [name, unit] of pastUnits) {
    if (text.includes(` ${name} `)) return { from: startOf(unit, now, -1), to: startOf(unit, now, 0) };
  }
  const past = findSeason(text, now) ?? findAgo(text, agoPhrases, now);
  if (past) return past;
  const [, year, monthNumber] = / ((?:19|20)\d\d)(?:-(\d\d)(?:-\d\d)?)? /.exec(text) ?? [];
  const month = monthNumber ? Number(monthNumber) - 1 : findMonth(question, months);
  if (month === undefined) return year ? spanOf(Number(year), 0, 12) : undefined;
  // Without a year, the last such month is meant.
  const isStillToCome = month > now.getMonth();
  return spanOf(year ? Number(year) : now.getFullYear() - (isStillToCome ? 1 : 0), month, 1);
}

export function isWithin(span: TimeSpan | undefined, memory: Pick<MemoryEntry, 'timestamp'>): boolean {
  const time = timeOf(memory);
  return span !== undefined && time >= span.from && time < span.to;
}

/** The first word is passed over, since it may begin with a capital for another reason. */
function findMonth(question: string, months: TimeNames['months']): number | undefined {
  const words = question.match(/\p{L}+/gu)?.slice(1) ?? [];
  return words.map((word) => months.get(word)).find((month) => month !== undefined);
}

function spanOf(year: number, month: number, months: number): TimeSpan {
  return { from: new Date(year, month).getTime(), to: new Date(year, month + months).getTime() };
}

/** The beginning of the present day, week, month or year, or of one before. */
function startOf(unit: Unit, now: Date, offset: number): number {
  const [year, month, day] = [now.getFullYear(), now.getMonth(), now.getDate()];
  const monday = day - ((now.getDay() + 6) % 7);
  const starts = {
    day: () => new Date(year, month, day + offset),
    week: () => new Date(year, month, monday + 7 * offset),
    month: () => new Date(year, month + offset),
    year: () => new Date(year + offset, 0),
  };
  return starts[unit]().getTime();
}

/** It takes some time, so the start of the application does not wait for it. */
function readTimeNames(): TimeNames {
  return {
    months: new Map(LANGUAGES.flatMap(listMonths)),
    pastUnits: new Map(LANGUAGES.flatMap(listPastUnits)),
    agoPhrases: new Map(LANGUAGES.flatMap((language) => listAgoPhrases(language, foldText))),
  };
}

function listMonths(language: string): [string, number][] {
  // Beside a day, some languages put the month into another case.
  const formats = [{ month: 'long' }, { month: 'long', day: 'numeric' }] as const;
  return formats.flatMap((format) => {
    const formatter = new Intl.DateTimeFormat(language, format);
    return Array.from({ length: 12 }, (_, month): [string, number] => {
      const parts = formatter.formatToParts(new Date(2026, month, 15));
      return [parts.find(({ type }) => type === 'month')!.value, month];
    });
  });
}

function listPastUnits(language: string): [string, Unit][] {
  const format = new Intl.RelativeTimeFormat(language, { numeric: 'auto' });
  return UNITS.map((unit) => [foldText(format.format(-1, unit)), unit]);
}
