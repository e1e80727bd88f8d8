import { expect, test } from 'vitest';
import { readInRange } from './read-typed-number.js';

const SHARE = { min: 0, max: 1, step: 0.05 };
const COUNT = { min: 1, max: 10 };
const WORDS = { min: 50, isZeroNone: true };

test.each([
  [SHARE, '0,45', 0.45],
  [SHARE, '.3', 0.3],
  [SHARE, '٠٫٥', 0.5],
  [SHARE, '０．４', 0.4],
  [SHARE, '0,250', 0.25],
  [SHARE, '1.000', 1],
  [{ min: 0, step: 0.5 }, '1.200,50', 1200.5],
  [{ min: 0, step: 0.5 }, '1,200,000', 1_200_000],
  [COUNT, '٤', 4],
  [WORDS, '1.200', 1200],
  [WORDS, '1,200', 1200],
  [WORDS, '1 200', 1200],
  [WORDS, '12.500.000', 12_500_000],
  [WORDS, '', null],
  [WORDS, '0', null],
])('where %o is asked for, "%s" is %d', (range, typed, number) => {
  expect(readInRange(typed, range)).toEqual({ number, problem: undefined });
});

test.each([
  [SHARE, '1.7', 1, 'At most 1.'],
  [SHARE, '-0,2', 0, 'At least 0.'],
  [COUNT, '2.9', 2, 'Whole numbers only.'],
  [COUNT, '0', 1, 'At least 1.'],
  [COUNT, '3 or 4', null, 'That is no number.'],
  [COUNT, '1.2.3', null, 'That is no number.'],
])('where %o is asked for, "%s" becomes %d with a word', (range, typed, number, problem) => {
  expect(readInRange(typed, range)).toEqual({ number, problem });
});
