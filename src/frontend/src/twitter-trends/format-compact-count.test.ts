/*
 * Checks the edges between the forms of a count: 9999 is rounded up to 10k, while 19,999 is cut
 * down to 19k.
 */
import { expect, test } from 'vitest';
import { formatCompactCount } from './format-compact-count.js';

test.each([
  [999, '999'],
  [1000, '1k'],
  [1234, '1.2k'],
  [9999, '10k'],
  [19_999, '19k'],
  [1_500_000, '1.5M'],
  [2_000_000, '2M'],
])('%i is shown as %s', (count, text) => {
  expect(formatCompactCount(count)).toBe(text);
});
