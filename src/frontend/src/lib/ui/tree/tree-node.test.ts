/*
 * Checks that a node held by two expanded folders is listed once, under the first, and that a
 * folder outside the expanded set hides its children.
 */
import { expect, test } from 'vitest';
import { listShownNodes } from './tree-node.js';

test('a page that two folders hold while it moves is one row', () => {
  const folder = (id: string) => ({ id, title: id, children: [{ id: 'page', title: 'Canoe' }] });
  const places = listShownNodes([folder('a'), folder('b'), folder('closed')], new Set(['a', 'b']));
  expect(places.map(({ node, level }) => [node.id, level])).toEqual([
    ['a', 1],
    ['page', 2],
    ['b', 1],
    ['closed', 1],
  ]);
});
