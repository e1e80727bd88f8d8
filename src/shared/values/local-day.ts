/**
 * A day of the calendar, such as 2026-05-01. It has no time, and so no time zone: it is never handed to `new Date`, which
 * would take it for a day in Greenwich.
 */
export type LocalDay = `${number}-${number}-${number}`;

type Time = Date | number | string | null | undefined;

/** A day, a month or a year. */
const WITHOUT_TIME = /^\d{4}(?:-\d\d){0,2}$/;
const DAY = /^\d{4}-\d\d-\d\d$/;
const [YEAR_LENGTH, MONTH_LENGTH] = ['2026'.length, '2026-05'.length];
/** As programs note it, in Greenwich's time. */
const MOMENT = /^\d{4}-\d\d-\d\dT\d\d:\d\d(?::\d\d(?:\.\d{1,9})?)?Z$/;

/** The moment that a text names. A day, a month or a year alone is that of the user, from its beginning. */
export function toDate(time: Time): Date {
  if (typeof time === 'string' && WITHOUT_TIME.test(time)) return new Date(`${time}T00:00`);
  return new Date(time ?? Number.NaN);
}

/** The last moment of a day, a month or a year. A text with a time is that moment itself. */
export function toEnd(time: string): Date {
  const date = toDate(time);
  if (!WITHOUT_TIME.test(time)) return date;
  if (time.length === YEAR_LENGTH) date.setFullYear(date.getFullYear() + 1);
  else if (time.length === MONTH_LENGTH) date.setMonth(date.getMonth() + 1);
  else date.setDate(date.getDate() + 1);
  return new Date(date.getTime() - 1);
}

/** Whether a text names a time as programs do, and not in the form of somebody's computer. */
export function startsWithDay(text: string): boolean {
  return /^\d{4}-\d\d-\d\d/.test(text);
}

/** Whether it is a day of the calendar, which 31 February is not. */
export function isLocalDay(value: unknown): value is LocalDay {
  return typeof value === 'string' && DAY.test(value) && localDay(value) === value;
}

/** The day that people at this machine call it, such as 2026-05-01. In UTC it may be another. */
export function localDay(time: Date | number | string): LocalDay {
  const date = toDate(time);
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}` as LocalDay;
}

/** The day so many days of the calendar later, or earlier: where clocks are changed, one has 23 or 25 hours. */
export function shiftDay(time: Date | number | string, days: number): LocalDay {
  const date = toDate(time);
  return localDay(new Date(date.getFullYear(), date.getMonth(), date.getDate() + days));
}

/** The day of what may be no time at all: then it is empty. */
export function dayOf(time: unknown): LocalDay | '' {
  const date = toDate(typeof time === 'string' || typeof time === 'number' ? time : null);
  return Number.isNaN(date.getTime()) ? '' : localDay(date);
}

/** To the minute, as the user's clock shows it: "2026-03-14 09:05". */
export function localMinute(time: Date | number | string): string {
  const date = toDate(time);
  return `${localDay(date)} ${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
}

/** The same moment, by the user's clock: "2026-03-14T09:05:00.000+09:00". Models read the day off it as it stands. */
function toLocalIso(time: string): string {
  const date = new Date(time);
  const offset = -date.getTimezoneOffset();
  if (!offset || !time.endsWith('Z')) return time;
  const shown = new Date(date.getTime() + offset * 60_000).toISOString().slice(0, -1);
  const [hours, minutes] = [Math.floor(Math.abs(offset) / 60), Math.abs(offset) % 60];
  return `${shown}${offset < 0 ? '-' : '+'}${twoDigits(hours)}:${twoDigits(minutes)}`;
}

/** The same data with all of its moments by the user's clock, for a model to read. */
export function withLocalTimes(value: unknown): unknown {
  if (typeof value === 'string') return MOMENT.test(value) ? toLocalIso(value) : value;
  if (Array.isArray(value)) return value.map(withLocalTimes);
  // Others, such as bytes, hold no texts.
  if (!value || Object.getPrototypeOf(value) !== Object.prototype) return value;
  const parts = Object.entries(value).map(([name, part]) => [name, withLocalTimes(part)]);
  // What is hidden in it, such as a picture, stays as it is.
  const copy = Object.defineProperties({}, Object.getOwnPropertyDescriptors(value));
  return Object.assign(copy, Object.fromEntries(parts));
}

function twoDigits(value: number): string {
  return String(value).padStart(2, '0');
}
