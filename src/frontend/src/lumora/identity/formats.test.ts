/*
 * Pins the wording of chat times as seen from a frozen noon on 10 May 2026, and what both
 * formatters return for input that is no time.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { formatChatTime, formatIdentityDate } from './formats.js';

afterEach(() => void vi.useRealTimers());

test.each([
  ['earlier today', new Date(2026, 4, 10, 0, 5), /^Today 12:05/],
  ['last night, less than a day ago', new Date(2026, 4, 9, 23), /^0d ago$/],
  ['30 hours ago', new Date(2026, 4, 9, 6), /^Yesterday 06:00/],
  ['this week', new Date(2026, 4, 5), /^5d ago$/],
  ['long ago', new Date(2026, 0, 2), /^Jan 2, 2026$/],
])('tells when a conversation was: %s', (_, time, expected) => {
  // From 23:00 the evening before it is 13 hours to this noon, so 0 full days; from 06:00 it is 30
  // hours, so 1.
  vi.useFakeTimers({ now: new Date(2026, 4, 10, 12) });
  expect(formatChatTime(time.toISOString())).toMatch(expected);
});

test('what is no time is not shown as one', () => {
  expect([null, '', 'soon'].map(formatChatTime)).toEqual(['', '', '']);
  expect([null, 'soon'].map(formatIdentityDate)).toEqual(['Unknown date', 'soon']);
});
