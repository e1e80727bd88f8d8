/*
 * Checks reading and writing of partial dates as one round trip.
 */
import { expect, test } from 'vitest';
import { readPartialDate, writePartialDate } from './partial-date.js';

test.each([
  ['2019-03-07', 'day', '2019-03-07'],
  ['2019-3-7', 'day', '2019-03-07'],
  ['2019-03', 'month', '2019-03'],
  ['2019-03-07', 'year', '2019'],
  ['2019', 'month', null],
  ['2019-13', 'month', null],
  ['2019-0', 'month', null],
  ['2019-03-32', 'day', null],
  ['219', 'year', null],
] as const)('%s with the precision of a %s is %s', (typed, precision, expected) => {
  // "2019-3-7" comes back padded, while the month of "2019-0" becomes "00", which is out of range
  // and gives null.
  expect(writePartialDate(readPartialDate(typed, precision))).toBe(expected);
});
