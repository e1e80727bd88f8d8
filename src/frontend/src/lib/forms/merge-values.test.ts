import { expect, test } from 'vitest';
import { mergeValues } from './merge-values.js';

test.each([
  ['the user has changed nothing', 'a', 'a', 'b', 'b', true],
  ['nobody else has changed it', 'a', 'b', 'a', 'b', true],
  ['both have taken and added items', ['a', 'b'], ['b', 'mine'], ['a', 'theirs'], ['theirs', 'mine'], true],
  ['both have added the same item', [], ['a'], ['a', 'b'], ['a', 'b'], true],
  ['different lines', 'a\nb\nc', 'A\nb\nc', 'a\nb\nC', 'A\nb\nC', true],
  ['the same line', 'a', 'mine', 'theirs', 'mine', false],
  [
    'different fields of a record, one of them taken out',
    { a: 1, b: { c: 1, d: 1 } },
    { b: { c: 2, d: 1 } },
    { a: 1, b: { c: 1, d: 3 }, e: 4 },
    { b: { c: 2, d: 3 }, e: 4 },
    true,
  ],
])('%s', (_case, since, mine, theirs, value, isWhole) => {
  expect(mergeValues({ since, mine, theirs })).toEqual({ value, isWhole });
});
