import { expect, test, vi } from 'vitest';
import { yearOf } from './describe-document.js';

test('a document of New Year is of that year in America, too', () => {
  vi.stubEnv('TZ', 'America/Los_Angeles');
  const ingestedAt = '2026-03-14T20:00:00.000Z';
  expect(yearOf({ originalTimestamp: '2024-01-01', ingestedAt })).toBe('2024');
  // What came without a time bears that of its import.
  expect(yearOf({ originalTimestamp: ingestedAt, ingestedAt })).toBe('');
  vi.unstubAllEnvs();
});
