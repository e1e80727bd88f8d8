import type { EventPrecision } from '#shared/profile/timeline.js';

/**
 * Where an event stands on a time axis, in milliseconds: in the middle of what its date covers, so that it lies over the
 * right year however roughly it is known.
 */
export function eventTimestamp(date: string, precision: EventPrecision): number {
  const [year, month, day] = partsOf(date);
  if (precision === 'year') return utcTime(year, 7);
  if (precision === 'month') return utcTime(year, month, 15);
  return utcTime(year, month, day, 12);
}

/** From where to where a date reaches. A day is a single moment. */
export function eventDateSpan(date: string, precision: EventPrecision): [start: number, end: number] {
  const [year, month] = partsOf(date);
  if (precision === 'year') return [utcTime(year), utcTime(year + 1)];
  if (precision === 'month') return [utcTime(year, month), utcTime(year, month + 1)];
  const moment = eventTimestamp(date, precision);
  return [moment, moment];
}

/** What lies outside of a month or year runs over into the next, so that 31 February has its place too. */
export function utcTime(year: number, month = 1, day = 1, hour = 0): number {
  const time = new Date(0);
  // Unlike `Date.UTC`, this does not take the year 19 for 1919.
  time.setUTCFullYear(year, month - 1, day);
  return time.setUTCHours(hour);
}

function partsOf(date: string): [year: number, month: number, day: number] {
  const [year, month = 1, day = 1] = date.split('-').map(Number);
  return [year!, month, day];
}
