import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { formatByteSize } from '#shared/texts/format-byte-size.js';
import {
  formatAge,
  formatAgo,
  formatBackupTime,
  formatDay,
  formatDigestAge,
  formatListTime,
  formatMoment,
  formatPeriod,
  formatRelativeTime,
  formatScheduleTime,
} from './format-times.js';

// A morning, when yesterday evening is only some hours ago.
const NOW = new Date(2026, 5, 1, 8, 0);
beforeEach(() => void vi.useFakeTimers({ now: NOW }));
afterEach(() => void vi.useRealTimers());

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const before = (ms: number) => new Date(NOW.getTime() - ms).toISOString();

test.each([
  [formatBackupTime, -5 * MINUTE, 'just now'],
  [formatBackupTime, 59 * MINUTE, '59 min ago'],
  [formatBackupTime, 89 * MINUTE, '1 hour ago'],
  [formatBackupTime, 90 * MINUTE, '2 hours ago'],
  [formatBackupTime, DAY, '1 day ago'],
  [formatAgo, MINUTE - 1, 'just now'],
  [formatAgo, 61 * MINUTE, '1h ago'],
  [formatAgo, 49 * 60 * MINUTE, '2d ago'],
  [formatDigestAge, 49 * 60 * MINUTE, '2d ago'],
  [formatDigestAge, 800 * DAY, '26mo ago'],
  [formatRelativeTime, 359 * DAY, '11mo ago'],
  [formatRelativeTime, 720 * DAY, '2y ago'],
  [formatAge, 7 * 60 * MINUTE, 'today'],
  [formatAge, 9 * 60 * MINUTE, '1d ago'],
  [formatAge, 6 * DAY, '6d ago'],
  [formatAge, 59 * DAY, '8w ago'],
  [formatAge, 60 * DAY, '2mo ago'],
  [formatAge, 800 * DAY, '2y ago'],
])('%o tells %i ms ago as "%s"', (format, ms, text) => {
  expect(format(before(ms))).toBe(text);
});

// The first of June 2026 is a Monday.
test.each([
  [0, 'Today'],
  [1, 'Yesterday'],
  [2, 'Last week'],
  [7, 'Last week'],
  [8, 'May'],
  [200, 'November 2025'],
])('%i days ago lies in "%s"', (days, period) => {
  expect(formatPeriod(before(days * DAY))).toBe(period);
});

test('a missing or unreadable time breaks no screen', () => {
  const formats = [
    formatBackupTime,
    formatRelativeTime,
    formatScheduleTime,
    formatAgo,
    formatListTime,
    formatAge,
  ];
  expect(formats.map((format) => format(null))).toEqual(['never', 'never', '—', '', '', '']);
  expect(formats.map((format) => format('soon'))).toEqual(['never', 'never', '—', '', 'soon', '']);
});

test('a row of a list tells day and time', () => {
  expect(formatListTime('2026-04-26T07:42:00')).toBe('Apr 26, 07:42 AM');
});

test.each([
  [0, '0 B'],
  [1023, '1023 B'],
  [1024, '1.0 KB'],
  [1536, '1.5 KB'],
  [1_048_576, '1.0 MB'],
  [5 * 2 ** 40, '5120.0 GB'],
])('%i bytes are %s', (bytes, text) => {
  expect(formatByteSize(bytes)).toBe(text);
});

test('a day without a time is the same one west of Greenwich', () => {
  vi.stubEnv('TZ', 'America/Los_Angeles');
  expect(formatDay('2026-05-01')).toBe('May 1, 2026');
  vi.unstubAllEnvs();
});

test('times follow the clock of somebody who travels while the window is open', () => {
  vi.stubEnv('TZ', 'America/Los_Angeles');
  expect(formatMoment('2026-05-01T03:00:00Z')).toBe('Apr 30, 2026, 08:00 PM');
  vi.stubEnv('TZ', 'Asia/Tokyo');
  expect(formatMoment('2026-05-01T03:00:00Z')).toBe('May 1, 2026, 12:00 PM');
  vi.unstubAllEnvs();
});
