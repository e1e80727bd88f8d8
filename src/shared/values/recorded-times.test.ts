/*
 * Sorts three dates by age under two clock settings.
 */
import { expect, test } from 'vitest';
import { orderByAge } from './recorded-times.js';

test.each([
  ['ahead once', '2026-05-03', ['2028-01-01', '2026-05-01', '2026-05-03']],
  ['that has gone back to its first day', '2000-01-01', ['2026-05-01', '2028-01-01', '2000-01-01']],
])('with a clock %s, what was just made is the latest', (_, today, ordered) => {
  // At 2026-05-03 only the 2028 record lies ahead and sorts first; at 2000-01-01 both others do.
  const records = ['2028-01-01', today, '2026-05-01'];
  expect(orderByAge(records, Date.parse, Date.parse(today))).toEqual(ordered);
});
