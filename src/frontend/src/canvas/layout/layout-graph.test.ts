import { expect, test } from 'vitest';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { type LayoutOptions, layoutGraph } from './layout-graph.js';

const SIZE = { width: 350, height: 200 };

function place(ids: string, links: string[], options: LayoutOptions = {}) {
  const nodes: CanvasNode[] = [...ids].map((id) => ({ id, position: { x: 0, y: 0 }, data: {}, ...SIZE }));
  const edges = links.map((link) => ({ id: link, source: link[0]!, target: link[1]! }));
  return layoutGraph(nodes, edges, options).map(({ id, position }) => `${id} ${position.x},${position.y}`);
}

const CHAIN = ['ab', 'bc', 'cd', 'de'];
const CHAIN_PLACES = ['a 40,40', 'b 510,40', 'c 980,40', 'd 40,300', 'e 510,300'];

test.each<[string, string, string[], LayoutOptions, string[]]>([
  ['one node', 'a', [], {}, ['a 40,40']],
  ['two nodes side by side', 'ab', [], {}, ['a 40,40', 'b 510,40']],
  ['a chain in rows of three', 'abcde', CHAIN, {}, CHAIN_PLACES],
  ['right to left as left to right', 'abcde', CHAIN, { direction: 'RL' }, CHAIN_PLACES],
  ['followers after what leads to them', 'ba', ['ab'], {}, ['b 510,40', 'a 40,40']],
  [
    'a cycle last, in list order',
    'cdab',
    ['cd', 'dc', 'ab'],
    {},
    ['c 40,300', 'd 510,300', 'a 40,40', 'b 510,40'],
  ],
  ['one node a row when rows are narrow', 'ab', [], { maxRowWidth: 500 }, ['a 40,40', 'b 40,300']],
  [
    'layers from top to bottom',
    'abc',
    ['ab', 'bc'],
    { direction: 'TB' },
    ['a 40,40', 'b 40,360', 'c 40,680'],
  ],
  [
    'layers in spite of edges that lead nowhere',
    'ab',
    ['ab', 'bx'],
    { direction: 'TB' },
    ['a 40,40', 'b 40,360'],
  ],
])('places %s', (_, ids, links, options, places) => {
  expect(place(ids, links, options)).toEqual(places);
});

test('goes by measured sizes, unless a node measures nothing', () => {
  const measuredDimensions = new Map([
    ['a', { width: 100, height: 50 }],
    ['b', { width: 0, height: 50 }],
  ]);
  expect(place('abc', [], { measuredDimensions, maxRowWidth: 600 })).toEqual([
    'a 40,40',
    'b 260,40',
    'c 40,300',
  ]);
});
