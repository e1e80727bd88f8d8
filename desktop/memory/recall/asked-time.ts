import { dateOfEvent } from '#shared/memory/date-of-event.js';
import { foldText } from '#shared/texts/fold-text.js';
import { listMonthNames } from '#shared/texts/month-names.js';
import { localDay, toDate, toEnd } from '#shared/values/local-day.js';
import { type MemoryEntry, timeOf } from '#store/records/memory-entry.js';
import { findAgo, listAgoPhrases } from './counted-times.js';
import { findNamedTime, findSeason, listPastNames, type PastNames, SEASON_WORDS } from './past-times.js';

/** In milliseconds; `to` no longer belongs to it. */
export type TimeSpan = { from: number; to: number };

/** Those whose names of times are known. */
const LANGUAGES = 'en de fr es it pt nl sv da nb fi pl cs ru uk tr'.split(' ');
const LAST = /^(?:letzte[nrsm]|vergangene[nrsm]?|vorige[nrsm]?)$/;

/** What may stand between a day and its month. */
const JOINING = /^(?:st|nd|rd|th|of|de|er)$/;

type TimeNames = {
  /** The months as each language writes them: "May" is one, "may" is not. */
  months: Map<string, number>;
  pastNames: PastNames[];
  /** "# weeks ago", with the days of the unit. */
  agoPhrases: Map<string, number>;
};

let knownNames: TimeNames | undefined;

/** The time in the past that a question asks about, if it names one. Days and seasons are those of the user. */
export function findAskedTime(question: string, now: Date): TimeSpan | undefined {
  knownNames ??= readTimeNames();
  const { months, pastNames, agoPhrases } = knownNames;
  const text = ` ${foldWords(question)} `;
  const past = findNamedTime(text, pastNames, now) ?? findSeason(text, now) ?? findAgo(text, agoPhrases, now);
  if (past) return past;
  const [date = ''] = / (?:19|20)\d\d-\d\d-\d\d /.exec(text) ?? [];
  const asked = date.trim() || readDottedDate(question);
  if (toDate(asked).getTime()) return spanOfDate(asked);
  const [, year, monthNumber] = / ((?:19|20)\d\d)(?:-(\d\d))? /.exec(text) ?? [];
  const month = monthNumber ? Number(monthNumber) - 1 : findMonth(question, months);
  if (month === undefined) return year ? spanOf(Number(year), 0, 12) : undefined;
  // Without a year, the last such month is meant.
  const isStillToCome = month > now.getMonth();
  const monthYear = year ? Number(year) : now.getFullYear() - (isStillToCome ? 1 : 0);
  const monthDay = monthNumber ? undefined : findDayBeside(question, months);
  return monthDay ? spanOfDate(localDay(new Date(monthYear, month, monthDay))) : spanOf(monthYear, month, 1);
}

/** Of a day, a month or a year. */
function spanOfDate(date: string): TimeSpan {
  return { from: toDate(date).getTime(), to: toEnd(date).getTime() + 1 };
}

/** "14.03.2026"; empty where there is none. With other signs, nobody knows which number is the month. */
function readDottedDate(question: string): string {
  const [, day = '', month = '', year = ''] = /\b(\d\d?)\.(\d\d?)\.((?:19|20)\d\d)\b/.exec(question) ?? [];
  return year && `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`;
}

/** "March 3rd", "3. März", "el 3 de marzo". */
function findDayBeside(question: string, months: TimeNames['months']): number | undefined {
  const words = question.match(/\p{L}+|\d+/gu) ?? [];
  const place = words.findIndex((word, index) => index > 0 && months.has(word));
  const before = words.slice(0, place).findLast((word) => !JOINING.test(word));
  return [before, words[place + 1]].map(Number).find((day) => day >= 1 && day <= 31);
}

/** All words that name a time, in lower case without accents. */
export function listTimeWords(): Set<string> {
  knownNames ??= readTimeNames();
  const { months, pastNames, agoPhrases } = knownNames;
  const names = [
    ...months.keys(),
    ...pastNames.flatMap(({ pastUnits, weekdays }) => [
      ...pastUnits.map(([name]) => name),
      ...weekdays.keys(),
    ]),
    ...agoPhrases.keys(),
    ...SEASON_WORDS,
  ];
  return new Set(names.flatMap((name) => foldWords(name).split(' ')));
}

type TimedMemory = Pick<MemoryEntry, 'type' | 'timestamp' | 'tags'>;

export function isWithin(span: TimeSpan | undefined, memory: TimedMemory): boolean {
  if (!span) return false;
  const { from, to } = spanOfMemory(memory);
  return from >= span.from && to <= span.to;
}

/** For a search that is to find nothing else. */
export function toFilters({ from, to }: TimeSpan) {
  return { timestamp_after: from, timestamp_before: to - 1 };
}

/** The moment of its recording, or all that the date of an event leaves open. */
function spanOfMemory(memory: TimedMemory): TimeSpan {
  const date = dateOfEvent(memory);
  return date ? spanOfDate(date) : { from: timeOf(memory), to: timeOf(memory) + 1 };
}

/** The first word is passed over, since it may begin with a capital for another reason. */
function findMonth(question: string, months: TimeNames['months']): number | undefined {
  const words = question.match(/\p{L}+/gu)?.slice(1) ?? [];
  return words.map((word) => months.get(word)).find((month) => month !== undefined);
}

function spanOf(year: number, month: number, months: number): TimeSpan {
  return { from: new Date(year, month).getTime(), to: new Date(year, month + months).getTime() };
}

/** The words in lower case without accents, and with one word for what German says in many forms. */
function foldWords(text: string): string {
  return foldText(text)
    .split(/[^\p{L}\p{N}-]+/u)
    .filter(Boolean)
    .map((word) => (LAST.test(word) ? 'letzte' : word))
    .join(' ');
}

/** It takes some time, so the start of the application does not wait for it. */
function readTimeNames(): TimeNames {
  return {
    months: new Map(LANGUAGES.flatMap(listMonths)),
    pastNames: LANGUAGES.map((language) => listPastNames(language, foldWords)),
    agoPhrases: new Map(LANGUAGES.flatMap((language) => listAgoPhrases(language, foldWords))),
  };
}

function listMonths(language: string): [string, number][] {
  // Beside a day, some languages put the month into another case.
  const formats = [{ month: 'long' }, { month: 'long', day: 'numeric' }] as const;
  return formats.flatMap((format) =>
    listMonthNames(language, format).map((name, month): [string, number] => [name, month]),
  );
}
