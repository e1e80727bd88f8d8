import { expect, test, vi } from 'vitest';
import { formatElapsed, formatFileSize } from './amounts.js';
import { freshnessDotClass, freshnessTitle } from './freshness.js';

test.each([
  [0, '0 Bytes'],
  [1023, '1023 Bytes'],
  [1024, '1 KB'],
  [1536, '1.5 KB'],
  [5 * 1024 ** 4, '5120 GB'],
])('%i bytes are %s', (bytes, text) => expect(formatFileSize(bytes)).toBe(text));

test.each([
  [59, '59s'],
  [60, '1m 0s'],
])('%i seconds are %s', (seconds, text) => {
  vi.setSystemTime(1_000_000);
  expect(formatElapsed(1_000_000 - seconds * 1000)).toBe(text);
  vi.useRealTimers();
});

test('a section turns yellow before it is due and orange after', () => {
  expect(freshnessDotClass({ percentOfTTL: 75 })).toBe('bg-sun');
  expect(freshnessDotClass({ percentOfTTL: 120, isStale: true })).toBe('bg-grok');
  expect(freshnessTitle({ daysSinceUpdate: 3 })).toBe('Updated 3d ago (refreshes every ?d)');
});
