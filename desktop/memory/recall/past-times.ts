import type { TimeSpan } from './asked-time.js';

export type Unit = 'day' | 'week' | 'month' | 'year';
type Names = {
  pastUnits: readonly [name: string, unit: Unit, back: number][];
  weekdays: ReadonlyMap<string, number>;
};

/** Here and below in lower case without accents. */
const NIGHTS =
  / (?:last night|letzte nacht|heute nacht|nuit derniere|cette nuit|anoche|stanotte|notte scorsa|noite passada|vannacht) /;
const WEEKENDS =
  / (?:(?:last|past|over the) weekend|letzte wochenende|week-?end dernier|(?:fin de semana|fim de semana) pass?ado|(?:weekend|fine settimana) scorso|scorso weekend|(?:afgelopen|vorig) weekend) /;
/** Without a word for the past, the next one may be meant. */
const PERHAPS_PAST_WEEKENDS =
  / (?:(?:at|on) the weekend|this weekend|am wochenende|ce week-?end|el fin de semana|nel weekend) /;
/** What languages do not name by a rule. */
const OTHER_NAMES: readonly Names['pastUnits'][number][] = [
  ...['the day before yesterday', 'antes de ayer', 'antier', 'altro ieri'].map(
    (name) => [name, 'day', 2] as [string, Unit, number],
  ),
  ['this morning', 'day', 0],
  ['this afternoon', 'day', 0],
  ['this evening', 'day', 0],
  ['tonight', 'day', 0],
  ['week before last', 'week', 2],
  ['vorletzte woche', 'week', 2],
  ['month before last', 'month', 2],
  ['vorletzten monat', 'month', 2],
  ['year before last', 'year', 2],
];
const EVENING_HOUR = 17;
const MORNING_HOUR = 6;

/** Most who name a day of the week have an appointment. These ask what was. */
const OF_THE_PAST =
  / (?:last|did|was|were|told|said|letzte|war|waren|wurde|hatten?|habe ich|haben wir|hast du|hat (?:er|sie)|dernier|etait|ai-je|avons-nous|as-tu|pasado|fue|dij[eo]|dijiste|hic(?:e|iste|imos)|scors[oa]|era|ho|hai|abbiamo|passad[oa]|foi|disse|fizemos) /;
/** Beside the name of a day, these say that it is none of the past. */
const TO_COME =
  /^(?:next|coming|every|each|kommende.?|nachste.?|jede.?|prochaine?|chaque|proxim[oa]|cada|prossim[oa]|ogni)$/;

/** From spring to winter. */
const SEASONS = [
  'spring|fruhling|fruhjahr|printemps|primavera',
  'summer|sommer|ete|verano|estate',
  'autumn|fall|herbst|automne|otono|autunno',
  'winter|hiver|invierno|inverno',
];
const ANY_SEASON = SEASONS.join('|');
export const SEASON_WORDS = ANY_SEASON.split('|');
const LAST_SEASON = new RegExp(
  ` (?:(last|letzte|vorletzte[nrs]?) (${ANY_SEASON})|(${ANY_SEASON}) (before last|dernier|avant-dernier|pasad[oa]|scors[oa])) `,
);
const ONE_BEFORE = /^(?:vorletzte[nrs]?|before last|avant-dernier)$/;
/** Where it is summer at the turn of the year. */
const SOUTHERN_ZONES =
  /^(?:Antarctica|Australia|NZ)|^Africa\/(?:Blantyre|Gaborone|Harare|Johannesburg|Luanda|Lubumbashi|Lusaka|Maputo|Maseru|Mbabane|Windhoek)|^America\/(?:Argentina|Asuncion|Bahia$|Buenos_Aires|Campo_Grande|Cuiaba|La_Paz|Lima|Montevideo|Punta_Arenas|Santiago|Sao_Paulo)|^Atlantic\/Stanley|^Indian\/(?:Antananarivo|Mauritius|Reunion)|^Pacific\/(?:Apia|Auckland|Chatham|Easter|Fiji|Norfolk|Noumea|Rarotonga|Tahiti|Tongatapu)/;

/** "yesterday", "last night", "last weekend", "on Tuesday". */
export function findNamedTime(text: string, { pastUnits, weekdays }: Names, now: Date): TimeSpan | undefined {
  if (NIGHTS.test(text)) {
    const [evening, morning] = [startOf('day', now, 1), startOf('day', now, 0)];
    return {
      from: evening.setHours(EVENING_HOUR),
      to: Math.min(now.getTime(), morning.setHours(MORNING_HOUR)),
    };
  }
  const isOfThePast = OF_THE_PAST.test(text);
  if (WEEKENDS.test(text)) return findWeekend(startOf('week', now, 0));
  if (isOfThePast && PERHAPS_PAST_WEEKENDS.test(text)) {
    const isWeekend = now.getDay() % 6 === 0;
    return findWeekend(startOf('week', now, isWeekend ? -1 : 0));
  }
  // "the day before yesterday" ends with "yesterday".
  const [named] = pastUnits
    // Today and this week go on: many who name them ask what to do.
    .filter(([name, , back]) => (back > 0 || isOfThePast) && text.includes(` ${name} `))
    .sort(([name], [other]) => other.length - name.length);
  if (named) {
    const [, unit, back] = named;
    return { from: startOf(unit, now, back).getTime(), to: startOf(unit, now, back - 1).getTime() };
  }
  return isOfThePast ? findWeekday(text, weekdays, now) : undefined;
}

/** The one that ends with this Monday's beginning. */
function findWeekend(monday: Date): TimeSpan {
  return { from: addDays(monday, -2), to: monday.getTime() };
}

/** The last one before today. */
function findWeekday(text: string, weekdays: Names['weekdays'], now: Date): TimeSpan | undefined {
  const words = text.split(' ');
  const place = words.findIndex((word) => weekdays.has(word));
  const isToCome = [words[place - 1], words[place + 1]].some((word) => TO_COME.test(word ?? ''));
  if (place < 0 || isToCome) return undefined;
  const daysBack = (now.getDay() - weekdays.get(words[place]!)! + 7) % 7 || 7;
  return { from: startOf('day', now, daysBack).getTime(), to: startOf('day', now, daysBack - 1).getTime() };
}

/** "last spring", "the summer before last": seasons that are over. */
export function findSeason(text: string, now: Date): TimeSpan | undefined {
  const [, before, season = '', otherSeason = '', after] = LAST_SEASON.exec(text) ?? [];
  const place = SEASONS.findIndex((names) => names.split('|').includes(season || otherSeason));
  if (place < 0) return undefined;
  const { timeZone } = new Intl.DateTimeFormat().resolvedOptions();
  const month = (2 + 3 * place + (SOUTHERN_ZONES.test(timeZone) ? 6 : 0)) % 12;
  // Where a season begins in December, it ends in the next year.
  const spanOf = (year: number) => ({
    from: new Date(year, month).getTime(),
    to: new Date(year, month + 3).getTime(),
  });
  const years = [0, 1, 2].map((back) => now.getFullYear() - back);
  const lastYear = years.find((year) => spanOf(year).to <= now.getTime())!;
  return spanOf(lastYear - Number(ONE_BEFORE.test(before ?? after ?? '')));
}

/** The beginning of the present day, week, month or year, or of one before. */
export function startOf(unit: Unit, now: Date, back: number): Date {
  const [year, month, day] = [now.getFullYear(), now.getMonth(), now.getDate()];
  const monday = day - ((now.getDay() + 6) % 7);
  const starts = {
    day: () => new Date(year, month, day - back),
    week: () => new Date(year, month, monday - 7 * back),
    month: () => new Date(year, month - back),
    year: () => new Date(year - back, 0),
  };
  return starts[unit]();
}

function addDays(date: Date, days: number): number {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + days).getTime();
}

export function listPastUnits(
  language: string,
  fold: (text: string) => string,
): Names['pastUnits'][number][] {
  const format = new Intl.RelativeTimeFormat(language, { numeric: 'auto' });
  const units = (['day', 'week', 'month', 'year'] as const).flatMap((unit) =>
    [0, 1].map((back) => [unit, back] as const),
  );
  const named = [...units, ['day', 2] as const].map(([unit, back]): Names['pastUnits'][number] => [
    fold(format.format(-back, unit)),
    unit,
    back,
  ]);
  return [...named, ...OTHER_NAMES];
}

export function listWeekdays(language: string, fold: (text: string) => string): [string, number][] {
  const format = new Intl.DateTimeFormat(language, { weekday: 'long' });
  // The 4th of January 2026 is a Sunday.
  return Array.from({ length: 7 }, (_, weekday) => [
    fold(format.format(new Date(2026, 0, 4 + weekday))),
    weekday,
  ]);
}
