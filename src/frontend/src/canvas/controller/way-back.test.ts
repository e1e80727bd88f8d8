import { expect, test } from 'vitest';
import { ALL_TRACKS } from '../runs/branches/managed-branches.js';
import { createTurnChain } from '../streams/turn-chain.js';
import { connectNodes } from '../surface/connect-nodes.js';
import { boxOf, overlap } from '../surface/near-view.js';
import { createTestCanvas } from './test-canvas.js';
import { deleteEdges, deleteNodes } from './user-changes.js';
import { takeBackLast } from './way-back.js';

const node = (id: string, type: string) => ({ id, type, position: { x: 0, y: 0 }, data: {} });

/** As in "q1-a1 a1-q2". */
function openTalk(links: string) {
  const edges = links.split(' ').map((id) => {
    const [source, target] = id.split('-') as [string, string];
    return { id, source, target };
  });
  const ids = [...new Set(links.split(/[ -]/))];
  const types: Record<string, string> = {
    ...{ q: 'claudeInput', a: 'claudeResponse', o: 'orchestratorInput' },
    ...{ n: 'textContextBlock', d: 'decisionPoint', p: 'imageContext' },
  };
  const nodes = ids.map((id) => node(id, types[id[0]!]!));
  const { canvas } = createTestCanvas({ nodes, edges });
  const read = () =>
    canvas
      .getEdges()
      .map(({ source, target }) => `${source}-${target}`)
      .toSorted()
      .join(' ');
  return { canvas, read };
}

test.each([
  ['a question', 'q1-a1 a1-q2 q2-a2 a2-q3', ['q2'], 'a1-a2 a2-q3 q1-a1'],
  ['a question with its answer', 'q1-a1 a1-q2 q2-a2 a2-q3', ['q2', 'a2'], 'a1-q3 q1-a1'],
  ['an answer before two branches', 'q1-a1 a1-q2 a1-q3', ['a1'], 'q1-q2 q1-q3'],
  ['the end', 'q1-a1 a1-q2', ['q2'], 'q1-a1'],
  ['a note, which was told to one message only', 'q1-a1 n1-q1', ['n1'], 'q1-a1'],
  ['a decision', 'a1-d1 d1-q2', ['d1'], 'a1-q2'],
  ['the answer to several models at once', 'o1-a1 o1-a2 a1-q2', ['a1'], 'o1-a2 o1-q2'],
  ['the first question, with what it took along', 'n1-q1 p1-q1 q1-p2 q1-a1', ['q1'], 'n1-a1 p1-a1 p2-a1'],
  ['an answer before a picture that a tool has brought', 'q1-a1 a1-p1 p1-a2', ['a1'], 'p1-a2 q1-p1'],
  ['one of two ways to a message', 'q1-a1 q1-a2 a1-q2 a2-q2', ['a1'], 'a2-q2 q1-a2'],
])('without %s, the conversation holds together, and it can be taken back', (_what, links, ids, left) => {
  const { canvas, read } = openTalk(links);
  const before = read();
  deleteNodes(canvas, ids);
  expect(read()).toBe(left);
  takeBackLast(canvas);
  expect(read()).toBe(before);
});

test('what the user keeps from a model by a switched off branch stays so', () => {
  const { canvas } = openTalk('n1-d1 d1-q1');
  const branchConfig = { enabled: false, label: '', tracks: ALL_TRACKS };
  canvas.setEdges((edges) => edges.map((edge) => (edge.source === 'n1' ? { ...edge, branchConfig } : edge)));
  deleteNodes(canvas, ['d1']);
  expect(canvas.getEdges()).toMatchObject([{ source: 'n1', target: 'q1', branchConfig }]);
});

test('connections that are made and cut are taken back, the latest first', () => {
  const { canvas, read } = openTalk('q1-a1 a1-q2');
  connectNodes(canvas)({ source: 'q1', target: 'q2', sourceHandle: null, targetHandle: null });
  deleteEdges(canvas, ({ target }) => target === 'q2');
  expect(read()).toBe('q1-a1');
  takeBackLast(canvas);
  expect(read()).toBe('a1-q2 q1-a1 q1-q2');
  takeBackLast(canvas);
  expect(read()).toBe('a1-q2 q1-a1');
});

test('what was deleted while it was written does not wait for ever when it is back', () => {
  const data = { interactionState: 'processing', cancelHandleId: 'turn', openTurns: ['turn'] };
  const { canvas } = createTestCanvas({ nodes: [{ ...node('q', 'claudeInput'), data }] });
  deleteNodes(canvas, ['q']);
  takeBackLast(canvas);
  expect(canvas.getNode('q')!.data).toMatchObject({
    ...{ interactionState: 'ready', openTurns: undefined },
    error: 'Deleted before this answer was complete.',
  });
});

test('an answer that is taken back stands and speaks before what the conversation went on with', () => {
  const { canvas, read } = openTalk('n1-q1');
  const inputNode = canvas.getNode('q1')!;
  const chain = createTurnChain(canvas, { inputNode, colour: 'red', turnId: 'turn' });
  chain.add({ id: 'a1', type: 'claudeResponse', data: {} });
  const place = canvas.getNode('a1')!.position;
  deleteNodes(canvas, ['a1']);
  chain.add({ id: 'q2', type: 'claudeInput', data: {} });
  const next = { inputNode: canvas.getNode('q2')!, colour: 'red', turnId: 'next' };
  createTurnChain(canvas, next).add({ id: 'a2', type: 'claudeResponse', data: {} });
  canvas.setNodes((nodes) => [...nodes, { ...node('n2', 'textContextBlock'), position: place }]);
  takeBackLast(canvas);

  expect(read()).toBe('a1-q2 n1-q1 q1-a1 q2-a2');
  const [a1, ...others] = ['a1', 'q2', 'a2', 'n2'].map((id) => boxOf(canvas.getNode(id)!));
  expect(a1).toMatchObject({ left: place.x, top: place.y });
  expect(others.filter((box) => overlap(box, a1!))).toEqual([]);
  expect([others[0]!.left, others[1]!.left]).toEqual([a1!.left, a1!.left]);
  expect(others[0]!.top).toBeGreaterThan(a1!.bottom);
  expect(others[1]!.top).toBeGreaterThan(others[0]!.bottom);
});
