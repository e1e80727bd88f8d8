/*
 * Checks that days follow the user's clock, not UTC. Each test sets TZ before it makes a date, as
 * Node reads local time from it.
 */
import { expect, test, vi } from 'vitest';
import {
  dayOf,
  isLocalDay,
  localDay,
  localMinute,
  shiftDay,
  toDate,
  toEnd,
  withLocalTimes,
} from './local-day.js';

test.each(['America/Los_Angeles', 'Pacific/Auckland'])('in %s a day stays the day that it is', (zone) => {
  vi.stubEnv('TZ', zone);
  expect(localDay('2026-05-01')).toBe('2026-05-01');
  expect(toDate('2026-05').getMonth()).toBe(4);
  const ends = ['2026-05-01', '2026-02', '2026'].map((time) => localMinute(toEnd(time)));
  expect(ends).toEqual(['2026-05-01 23:59', '2026-02-28 23:59', '2026-12-31 23:59']);
  // In Los Angeles this moment is already 2 May in UTC, so cutting the day off the text would
  // fail.
  expect(dayOf(new Date(2026, 4, 1, 23).toISOString())).toBe('2026-05-01');
  expect([isLocalDay('2026-02-28'), isLocalDay('2026-02-31'), dayOf('soon')]).toEqual([true, false, '']);
  vi.unstubAllEnvs();
});

test('a day of 23 or 25 hours is one day all the same', () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  // Taking off 24 hours would give 27 March and 31 October, since the days between have 23 and 25.
  const yesterdays = ['2027-03-29T00:30', '2027-10-31T23:30'].map((now) => shiftDay(now, -1));
  expect(yesterdays).toEqual(['2027-03-28', '2027-10-30']);
  vi.unstubAllEnvs();
});

test.each([
  ['Asia/Tokyo', '2026-03-15T05:00:00.000+09:00'],
  ['America/St_Johns', '2026-03-14T17:30:00.000-02:30'],
  ['UTC', '2026-03-14T20:00:00.000Z'],
])('a model in %s reads the day of its user: %s', (zone, told) => {
  vi.stubEnv('TZ', zone);
  const answer = { pages: [{ updatedAt: '2026-03-14T20:00:00.000Z', date: '2026-03-14', title: 'Z' }] };
  // A day without a time and the title "Z" are no moments, so they stay.
  expect(withLocalTimes(answer)).toEqual({ pages: [{ updatedAt: told, date: '2026-03-14', title: 'Z' }] });
  vi.unstubAllEnvs();
});
