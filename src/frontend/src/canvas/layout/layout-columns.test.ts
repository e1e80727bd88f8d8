import { expect, test } from 'vitest';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { findMoves, moveDown } from './keep-below.js';
import { layoutColumns } from './layout-columns.js';
import { orderOldTalk } from './order-old-talk.js';

const node = (id: string, type: string): CanvasNode => ({
  id,
  type,
  position: { x: 0, y: 0 },
  measured: { width: 600, height: 100 },
  data: {},
});
const edges = (...links: string[]) =>
  links.map((link) => ({ id: link, source: link.split('>')[0]!, target: link.split('>')[1]! }));
const placesOf = (nodes: CanvasNode[]) =>
  Object.fromEntries(nodes.map(({ id, position }) => [id, [position.x, position.y]]));

test('conversations stand in columns, with their other ways and what goes along with them at the side', () => {
  const nodes = [
    node('profile', 'contextProfile'),
    node('question', 'claudeInput'),
    node('plan', 'file'),
    node('answer', 'claudeResponse'),
    node('code', 'codeFile'),
    node('next', 'claudeInput'),
    node('other', 'gptInput'),
    { ...node('alone', 'memo'), position: { x: 5000, y: 0 } },
    { ...node('note', 'memo'), position: { x: 0, y: -200 } },
    node('second', 'gptInput'),
    node('reply', 'gptResponse'),
  ];
  const links = ['profile>question', 'plan>question', 'question>answer', 'answer>code', 'answer>next'];
  const placed = layoutColumns(nodes, edges(...links, 'answer>other', 'second>reply', 'reply>second'));
  expect(placesOf(placed)).toEqual({
    profile: [40, 40],
    question: [40, 172],
    plan: [704, 172],
    answer: [40, 304],
    code: [704, 304],
    next: [40, 436],
    other: [1368, 436],
    second: [2096, 40],
    reply: [2096, 172],
    alone: [2824, 40],
    // Where the user has put it, near the profile.
    note: [704, 40],
  });
});

test('a talk that was stored as a row of narrow messages opens in order, and any other as it was', () => {
  const row = ['q', 'a'].map((id, index) => ({
    ...{ id, type: id === 'q' ? 'claudeInput' : 'claudeResponse', data: {} },
    position: { x: index * 420, y: 0 },
  }));
  const ordered = orderOldTalk({ nodes: row, edges: edges('q>a') })!;
  expect(placesOf(ordered)).toEqual({ q: [40, 40], a: [40, 312] });
  expect(orderOldTalk({ nodes: ordered, edges: edges('q>a') })).toBeNull();
  const sized = row.map((node) => ({ ...node, style: { width: 400 } }));
  expect(orderOldTalk({ nodes: sized, edges: edges('q>a') })).toBeNull();
});

test('what follows a node makes room when it grows, and comes back when it shrinks', () => {
  const graph = layoutColumns(
    [node('a', 'claudeInput'), node('b', 'claudeResponse'), node('c', 'claudeInput'), node('d', 'memo')],
    edges('a>b', 'b>c'),
  );
  const links = edges('a>b', 'b>c', 'b>d');
  const resize = (nodes: CanvasNode[], height: number) => {
    const resized = nodes.map((node) =>
      node.id === 'b' ? { ...node, measured: { width: 600, height } } : node,
    );
    return moveDown(resized, findMoves(nodes, resized, links));
  };
  // Nobody sees it grow: what follows stays where the user reads it.
  const changed = graph.map((node) =>
    node.id === 'b' ? { ...node, measured: { width: 600, height: 350 } } : node,
  );
  expect(findMoves(graph, changed, edges('a>b', 'b>c'), { sightTop: 300 })).toEqual(
    new Map([
      ['b', -250],
      ['a', -250],
    ]),
  );
  const grown = resize(graph, 350);
  expect(placesOf(grown)).toEqual({ ...placesOf(graph), c: [40, 304 + 250] });
  expect(placesOf(resize(grown, 100))).toEqual(placesOf(graph));
});

test('a way that begins beside a node stays as it is when the node shrinks, and files go with their message', () => {
  const at = (id: string, x: number, y: number) => ({ ...node(id, 'memo'), position: { x, y } });
  const nodes = [
    at('profile', 0, 0),
    at('question', 0, 132),
    at('file', -400, 140),
    at('other', 700, 0),
    at('reply', 700, 132),
  ];
  const links = edges('profile>question', 'file>question', 'profile>other', 'other>reply');
  const shrunk = nodes.map((node) =>
    node.id === 'profile' ? { ...node, measured: { width: 600, height: 40 } } : node,
  );
  expect(findMoves(nodes, shrunk, links)).toEqual(
    new Map([
      ['question', -60],
      ['file', -60],
    ]),
  );
  const loading = nodes.map((node) =>
    node.id === 'file' ? { ...node, measured: { width: 300, height: 20 } } : node,
  );
  expect(findMoves(nodes, loading, links, { sightTop: 300 }).size).toBe(0);
  // Out of sight, all else comes nearer in its place.
  expect(findMoves(nodes, shrunk, links, { sightTop: 300 })).toEqual(
    new Map([
      ['profile', 60],
      ['other', 60],
      ['reply', 60],
    ]),
  );
});

test('a node that grows covers nothing, whether connected with it or not', () => {
  const at = (id: string, x: number, y: number) => ({ ...node(id, 'memo'), position: { x, y } });
  const nodes = [
    at('answer', 0, 0),
    at('note', 300, 110),
    at('list', 0, 250),
    at('far', 0, 900),
    at('side', 700, 110),
  ];
  const grown = nodes.map((node) =>
    node.id === 'answer' ? { ...node, measured: { width: 600, height: 300 } } : node,
  );
  expect(placesOf(moveDown(grown, findMoves(nodes, grown, [])))).toEqual({
    answer: [0, 0],
    note: [300, 310],
    list: [0, 434],
    far: [0, 900],
    side: [700, 110],
  });
});
