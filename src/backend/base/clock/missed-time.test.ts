/*
 * Checks which 23:45 in Berlin was the last, on an ordinary day and around both clock changes.
 */
import { expect, test, vi } from 'vitest';
import { localMinute } from '#shared/values/local-day.js';
import { findNextTimeOfDay } from './alarm.js';
import { findLatestTime } from './missed-time.js';

test.each([
  ['2027-03-10T08:00', '2027-03-09 23:45'],
  // The Sundays on which clocks are changed have 23 and 25 hours.
  ['2027-03-28T23:50', '2027-03-28 23:45'],
  ['2027-10-31T23:30', '2027-10-30 23:45'],
])('at %s, the last planned time was %s', (now, latest) => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  const findNext = (afterMs: number) => findNextTimeOfDay(23, 45, afterMs);
  const nowMs = new Date(now).getTime();
  // On 31 October the search starts 25 hours back, at 23:30 the day before. With 24 it would start
  // at 00:30 and answer 23:45 of the same day, still to come.
  expect(localMinute(findLatestTime(findNext, 24 * 60 * 60 * 1000, nowMs))).toBe(latest);
  vi.unstubAllEnvs();
});
