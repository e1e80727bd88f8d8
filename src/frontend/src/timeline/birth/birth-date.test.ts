/*
 * Checks which mistake is reported for a typed date of birth, and how a date is written for
 * storage.
 */
import { expect, test } from 'vitest';
import { checkBirthDate, writeBirthDate } from './birth-date.js';

const thisYear = new Date().getFullYear();

// The rows also pin the order of the checks: 198/13 without a day is wrong three times over and
// must report the year. 2000 is a leap year and 2023 is not, which decides about 29 February.
test.each([
  ['1980', '5', '4', null],
  ['2000', '2', '29', null],
  ['198', '13', '', 'Enter a 4-digit year'],
  ['1899', '1', '1', `Year must be between 1900 and ${thisYear}`],
  [String(thisYear + 1), '1', '1', `Year must be between 1900 and ${thisYear}`],
  ['1980', '', '4', 'Month must be 1-12'],
  ['1980', '13', '', 'Month must be 1-12'],
  ['1980', '5', '32', 'Day must be 1-31'],
  ['2023', '2', '29', 'Not a real calendar date'],
  ['1980', '4', '31', 'Not a real calendar date'],
])('born on %s/%s/%s: %s', (year, month, day, mistake) => {
  expect(checkBirthDate({ year, month, day })).toBe(mistake);
});

test('a date of birth is stored with two digits for month and day', () => {
  expect(writeBirthDate({ year: '1980', month: '5', day: '4' })).toBe('1980-05-04');
});
