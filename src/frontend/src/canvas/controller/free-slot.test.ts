/*
 * Checks by worked numbers that findFreeY steps past nodes in the same column only.
 */
import { expect, test } from 'vitest';
import { findFreeY } from './free-slot.js';

test('a new node goes below those that are in its way, and beside all others', () => {
  const nodes = [
    { id: 'above', position: { x: 0, y: 0 }, data: {}, measured: { width: 350, height: 300 } },
    { id: 'below', position: { x: 100, y: 400 }, data: {}, width: 350, height: 200 },
  ];
  const box = { width: 347, height: 240, gap: 10 };
  // Boxes at 310 and 560 both meet the node spanning 400 to 600; two steps of 250 give 810.
  expect(findFreeY(nodes, { x: 0, preferredY: 310, ...box })).toBe(810);
  expect(findFreeY(nodes, { x: 500, preferredY: 310, ...box })).toBe(310);
});
