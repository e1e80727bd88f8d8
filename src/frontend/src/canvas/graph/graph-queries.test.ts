import { expect, test } from 'vitest';
import { findChainTail } from './graph-queries.js';

const nodes = Object.entries({ a: 0, b: 500, c: 1000, d: 1000 }).map(([id, x]) => ({
  id,
  position: { x, y: 0 },
  data: {},
}));

test.each<[string, string, string[], string | undefined]>([
  ['the end of the chain', 'abc', ['ab', 'bc'], 'c'],
  ['the rightmost of several ends, the first on a tie', 'adc', ['ad', 'ac'], 'd'],
  ['an end whose edge leaves the chain', 'ab', ['ab', 'bc'], 'b'],
  ['the only node', 'b', [], 'b'],
  ['nothing in a circle', 'ab', ['ab', 'ba'], undefined],
  ['nothing among unknown nodes', 'x', [], undefined],
])('finds %s', (_, ids, links, tail) => {
  const edges = links.map((link) => ({ id: link, source: link[0]!, target: link[1]! }));
  expect(findChainTail(nodes, edges, [...ids])?.id).toBe(tail);
});
