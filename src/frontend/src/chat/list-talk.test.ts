/*
 * One graph with two exchanges is used to check which nodes `listTalk` and `listExchange` pick,
 * for a single question, a single answer and the whole canvas. Results are sorted before
 * comparison where more than one node is expected, so their order is not part of what is tested.
 */
import { expect, test } from 'vitest';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { listExchange, listTalk } from './list-talk.js';

const node = (id: string, type: string, data = {}): CanvasNode => ({
  id,
  type,
  position: { x: 0, y: 0 },
  data,
});
const link = (source: string, target: string) => ({ id: `${source}-${target}`, source, target });

const graph = {
  nodes: [
    node('profile', 'contextProfile'),
    node('note', 'textContextBlock'),
    node('photo', 'imageContext'),
    node('plan', 'file'),
    node('q1', 'claudeInput', { userMessage: 'Where to?' }),
    node('tool', 'toolCall', { turnId: 't1' }),
    node('a1', 'claudeResponse', { turnId: 't1' }),
    node('drawing', 'svgDisplay'),
    node('q2', 'claudeInput', { userMessage: 'And then?', turnId: 't1' }),
    node('a2', 'claudeResponse', { turnId: 't2' }),
    node('memo', 'memo', { replacesNodes: ['q1', 'a1'] }),
  ],
  edges: [
    link('profile', 'q1'),
    link('note', 'q1'),
    link('photo', 'q1'),
    link('plan', 'q1'),
    link('plan', 'q2'),
    link('q1', 'tool'),
    link('tool', 'a1'),
    link('a1', 'drawing'),
    link('a1', 'q2'),
    link('q2', 'a2'),
    link('memo', 'q2'),
  ],
};

// `plan` hangs on both questions, so it is left out for `q1` alone and joins once `q2` is picked
// too. `q2` carries the turn `t1` of the first answer, but the turn of a question is ignored, so
// it is not drawn in. `memo` comes along because it replaces `q1` and `a1`.
test('with a question goes what has answered it and hangs on nothing else, and no note of the user', () => {
  const first = ['q1', 'tool', 'a1', 'photo', 'drawing', 'memo'];
  expect(listExchange(graph, 'q1').sort()).toEqual(first.sort());
  expect(listTalk(graph, ['a2'])).toEqual(['a2']);
  const all = graph.nodes.map(({ id }) => id);
  expect(listTalk(graph, all).sort()).toEqual([...first, 'plan', 'q2', 'a2'].sort());
});
