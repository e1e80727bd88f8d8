/*
 * Compares `sortInSlices` with the built-in stable sort.
 */
import { expect, test } from 'vitest';
import { sortInSlices } from './work-slices.js';

test('A long list is sorted like a short one, and equal items stay in their order', async () => {
  // 9001 items make four runs of 2000 and one of 1001, so one is merged without a partner. With
  // only 100 ranks many items are equal, and `place` shows their order.
  const items = Array.from({ length: 9001 }, (_, place) => ({ rank: (place * 7919) % 100, place }));
  const compare = (a: { rank: number }, b: { rank: number }) => a.rank - b.rank;

  expect(await sortInSlices(items, compare)).toEqual(items.toSorted(compare));
  expect(await sortInSlices([], compare)).toEqual([]);
});
