import type { TimeSpan } from './asked-time.js';

export type Unit = 'day' | 'week' | 'month' | 'year';
type PastUnit = readonly [name: string, unit: Unit | 'weekend' | 'night', back: number];

/** What one language calls times, in lower case without accents as all names here. */
export type PastNames = {
  /** "yesterday", "letzte Woche" and the like, with how many days, weeks or months back they are. */
  pastUnits: readonly PastUnit[];
  /** Sunday is 0. */
  weekdays: ReadonlyMap<string, number>;
  ofThePast: RegExp;
};

const NIGHTS = / (?:last night|letzte nacht|nuit derniere|anoche|notte scorsa|noite passada) /;
const WEEKENDS =
  / (?:(?:last|past|over the) weekend|letzte wochenende|week-?end dernier|(?:fin de semana|fim de semana) pass?ado|(?:weekend|fine settimana) scorso|scorso weekend|(?:afgelopen|vorig) weekend) /;
/** What languages do not name by a rule. */
const OTHER_NAMES: Record<string, PastUnit[]> = {
  en: [
    ['the day before yesterday', 'day', 2],
    ['this morning', 'day', 0],
    ['this afternoon', 'day', 0],
    ['this evening', 'day', 0],
    ['tonight', 'day', 0],
    ['at the weekend', 'weekend', 0],
    ['on the weekend', 'weekend', 0],
    ['this weekend', 'weekend', 0],
    ['week before last', 'week', 2],
    ['month before last', 'month', 2],
    ['year before last', 'year', 2],
  ],
  de: [
    ['heute nacht', 'night', 0],
    ['am wochenende', 'weekend', 0],
    ['vorletzte woche', 'week', 2],
    ['vorletzten monat', 'month', 2],
  ],
  fr: [
    ['cette nuit', 'night', 0],
    ['ce week-end', 'weekend', 0],
    ['ce weekend', 'weekend', 0],
  ],
  es: [
    ['antes de ayer', 'day', 2],
    ['antier', 'day', 2],
    ['el fin de semana', 'weekend', 0],
  ],
  it: [
    ['altro ieri', 'day', 2],
    ['stanotte', 'night', 0],
    ['nel weekend', 'weekend', 0],
  ],
  nl: [
    ['vannacht', 'night', 0],
    ['dit weekend', 'weekend', 0],
  ],
};
const EVENING_HOUR = 17;
const MORNING_HOUR = 6;

/** "angerufen", "besprochen", "telefoniert", but neither "Bericht" nor "Verabredungen". */
const GERMAN_PARTICIPLE =
  '(?:(?:\\w{0,8}ge|(?:vor)?be|ent|er|ver|zer)\\w{3,}(?:(?<!ich)t|(?<!ung)en)|\\w+iert)';
/** "Was habe ich am Freitag?" asks for an appointment, "Was habe ich am Freitag gesagt?" does not. */
const GERMAN_PERFECT = `(?:habe|haben|hast|hat) (?:\\S+ ){0,12}${GERMAN_PARTICIPLE}`;
const FRENCH_PERFECT = '(?:j ai|ai-je|as-tu|avons-nous|on a) (?!une |quelque )\\w+(?:e|is|it|u)';
const ITALIAN_PERFECT = '(?:ho|hai|ha|abbiamo) \\w+(?:[aiu]t|tt|st|s|rs|rt)o';
/**
 * Most who name a day of the week have an appointment. These ask what was, each in its own language: the English "was" stands
 * in most German questions.
 */
const PAST_WORDS: Record<string, string> = {
  en: 'last|did|was|were|told|said|happened',
  de: `letzte|war|waren|wurden?|hatten?|sagten?|gab|ging|passiert|gewesen|${GERMAN_PERFECT}`,
  fr: `dernier|etait|${FRENCH_PERFECT}`,
  es: 'pasado|fue|dij[eo]|dijiste|hic(?:e|iste|imos)',
  it: `scors[oa]|era|${ITALIAN_PERFECT}`,
  pt: 'passad[oa]|foi|disse|fizemos',
  nl: 'was|waren|hadden|zei',
};
const NEVER = '(?!)';
/** Beside one of these, the French "yesterday" is the German and Dutch "here". */
const NOT_FRENCH =
  / (?:ist|sind|ich|wir|mir|uns|der|das|eine?|gibt|kann|was|wer|wie|wo|wann|wat|waar|ik|het|een) /;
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
/** The German "Fall" is a case. */
const LAST_SEASON = new RegExp(
  ` (?:(last|(?:letzte|vorletzte[nrs]?)(?! fall)) (${ANY_SEASON})|(${ANY_SEASON}) (before last|dernier|avant-dernier|pasad[oa]|scors[oa])) `,
);
const ONE_BEFORE = /^(?:vorletzte[nrs]?|before last|avant-dernier)$/;
/** Where it is summer at the turn of the year. */
const SOUTHERN_ZONES =
  /^(?:Antarctica|Australia|NZ)|^Africa\/(?:Blantyre|Gaborone|Harare|Johannesburg|Luanda|Lubumbashi|Lusaka|Maputo|Maseru|Mbabane|Windhoek)|^America\/(?:Argentina|Asuncion|Bahia$|Buenos_Aires|Campo_Grande|Cuiaba|La_Paz|Lima|Montevideo|Punta_Arenas|Santiago|Sao_Paulo)|^Atlantic\/Stanley|^Indian\/(?:Antananarivo|Mauritius|Reunion)|^Pacific\/(?:Apia|Auckland|Chatham|Easter|Fiji|Norfolk|Noumea|Rarotonga|Tahiti|Tongatapu)/;

/** "yesterday", "last night", "last weekend", "on Tuesday". */
export function findNamedTime(
  text: string,
  languages: readonly PastNames[],
  now: Date,
): TimeSpan | undefined {
  if (NIGHTS.test(text)) return findNight(now);
  if (WEEKENDS.test(text)) return findWeekend(startOf('week', now, 0));
  const told = languages.map((names) => ({ ...names, isOfThePast: names.ofThePast.test(text) }));
  // "the day before yesterday" ends with "yesterday".
  const [named] = told
    .flatMap(({ pastUnits, isOfThePast }) =>
      // Today and this week go on: many who name them ask what to do.
      pastUnits.filter(([name, , back]) => (back > 0 || isOfThePast) && text.includes(` ${name} `)),
    )
    .filter(([name]) => name !== 'hier' || !NOT_FRENCH.test(text))
    .sort(([name], [other]) => other.length - name.length);
  if (named) {
    const [, unit, back] = named;
    if (unit === 'night') return findNight(now);
    if (unit === 'weekend') return findWeekend(startOf('week', now, now.getDay() % 6 === 0 ? -1 : 0));
    return { from: startOf(unit, now, back).getTime(), to: startOf(unit, now, back - 1).getTime() };
  }
  const past = told.filter(({ isOfThePast }) => isOfThePast);
  return findWeekday(text, new Map(past.flatMap(({ weekdays }) => [...weekdays])), now);
}

function findNight(now: Date): TimeSpan {
  const [evening, morning] = [startOf('day', now, 1), startOf('day', now, 0)];
  return {
    from: evening.setHours(EVENING_HOUR),
    to: Math.min(now.getTime(), morning.setHours(MORNING_HOUR)),
  };
}

/** The one that ends with this Monday's beginning. */
function findWeekend(monday: Date): TimeSpan {
  return { from: addDays(monday, -2), to: monday.getTime() };
}

/** The last one before today. */
function findWeekday(text: string, weekdays: PastNames['weekdays'], now: Date): TimeSpan | undefined {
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

export function listPastNames(language: string, fold: (text: string) => string): PastNames {
  const words = PAST_WORDS[language] ?? NEVER;
  return {
    pastUnits: [...listPastUnits(language, fold), ...(OTHER_NAMES[language] ?? [])],
    weekdays: new Map(listWeekdays(language, fold)),
    ofThePast: new RegExp(` (?:${words}) `),
  };
}

function listPastUnits(language: string, fold: (text: string) => string): PastUnit[] {
  const format = new Intl.RelativeTimeFormat(language, { numeric: 'auto' });
  const units = (['day', 'week', 'month', 'year'] as const).flatMap((unit) =>
    [0, 1].map((back) => [unit, back] as const),
  );
  return [...units, ['day', 2] as const].map(([unit, back]) => [
    fold(format.format(-back, unit)),
    unit,
    back,
  ]);
}

function listWeekdays(language: string, fold: (text: string) => string): [string, number][] {
  const format = new Intl.DateTimeFormat(language, { weekday: 'long' });
  // The 4th of January 2026 is a Sunday.
  return Array.from({ length: 7 }, (_, weekday) => [
    fold(format.format(new Date(2026, 0, 4 + weekday))),
    weekday,
  ]);
}
