/*
 * Runs a three-way merge of form values through a table: each row holds the common start, the two
 * versions grown from it, the expected value and the texts of theirs that were overruled.
 */
import { expect, test } from 'vitest';
import { mergeValues } from './merge-values.js';

// In the third row `a` goes because mine lacks it and `b` because theirs does, which leaves
// `theirs`, then `mine`.
test.each([
  ['the user has changed nothing', 'a', 'a', 'b', 'b', []],
  ['nobody else has changed it', 'a', 'b', 'a', 'b', []],
  ['both have taken and added items', ['a', 'b'], ['b', 'mine'], ['a', 'theirs'], ['theirs', 'mine'], []],
  ['both have added the same item', [], ['a'], ['a', 'b'], ['a', 'b'], []],
  ['different lines', 'a\nb\nc', 'A\nb\nc', 'a\nb\nC', 'A\nb\nC', []],
  ['the same line', 'a', 'mine', 'theirs', 'mine', ['theirs']],
  [
    'different fields of a record, one of them taken out',
    { a: 1, b: { c: 1, d: 1 } },
    { b: { c: 2, d: 1 } },
    { a: 1, b: { c: 1, d: 3 }, e: 4 },
    { b: { c: 2, d: 3 }, e: 4 },
    [],
  ],
])('%s', (_case, since, mine, theirs, value, replaced) => {
  expect(mergeValues({ since, mine, theirs })).toEqual({ value, replaced });
});
