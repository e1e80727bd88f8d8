import { expect, test } from 'vitest';
import { mergeChanges } from './merge-changes.js';

/** "a1 b" is a list of two items, the first of which has a text. */
const listOf = (items: string) =>
  items
    .split(' ')
    .filter(Boolean)
    .map(([id = '', text = '']) => ({ id, data: { text }, selected: false }));

test.each([
  ['takes over what only they have changed', 'a b c', 'a b c', 'a1 c d', 'a1 c d'],
  ['keeps what only we have changed', 'a b c', 'a1 c d', 'a b c', 'a1 c d'],
  ['joins the changes of both', 'a b', 'a1 b c', 'a b2 d', 'a1 b2 d c'],
  ['prefers ours where both have changed the same', 'a', 'a1', 'a2', 'a1'],
  ['never deletes what the other window has changed', 'a b', 'a1', 'b2', 'b2 a1'],
])('%s', (_, common, ours, theirs, merged) => {
  expect(mergeChanges(listOf(common), listOf(ours), listOf(theirs))).toEqual(listOf(merged));
});

test('a selection, or a size on one screen, is no change, and stays in its window', () => {
  const [before] = listOf('a');
  const ours = { ...before!, selected: true, measured: { width: 300 } };
  const [merged] = mergeChanges([before!], [ours], listOf('a1'));
  expect(merged).toMatchObject({ data: { text: '1' }, selected: true });
});
