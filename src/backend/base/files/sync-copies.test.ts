/*
 * Mixes sync copies with genuine names and expects `withoutSyncCopies` to return just the genuine
 * ones, in their given order.
 */
import { expect, test } from 'vitest';
import { withoutSyncCopies } from './sync-copies.js';

test('only copies of what lies beside them are left out', () => {
  // `Boat-LAPTOP.json` stays, since no plain `Boat` is listed and letter case counts.
  const own = ['boat.json', 'boat-trip.json', 'Boat-LAPTOP.json', 'car (Ana).json'];
  const copies = [
    'boat-LAPTOP.json',
    "boat-trip (Ana's conflicted copy 2027-01-03).json",
    'boat-DESKTOP-1.json',
  ];
  expect(withoutSyncCopies([...copies, ...own])).toEqual(own);
});
