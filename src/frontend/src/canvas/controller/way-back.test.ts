import { expect, test } from 'vitest';
import { connectNodes } from '../surface/connect-nodes.js';
import { createTestCanvas } from './test-canvas.js';
import { deleteEdges, deleteNodes, takeBackLast } from './way-back.js';

const node = (id: string, type: string) => ({ id, type, position: { x: 0, y: 0 }, data: {} });

/** As in "q1-a1 a1-q2". */
function openTalk(links: string) {
  const edges = links.split(' ').map((id) => {
    const [source, target] = id.split('-') as [string, string];
    return { id, source, target };
  });
  const ids = [...new Set(links.split(/[ -]/))];
  const types: Record<string, string> = { q: 'claudeInput', a: 'claudeResponse', n: 'textContextBlock' };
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
])('without %s, the conversation holds together, and it can be taken back', (_what, links, ids, left) => {
  const { canvas, read } = openTalk(links);
  const before = read();
  deleteNodes(canvas, ids);
  expect(read()).toBe(left);
  takeBackLast(canvas);
  expect(read()).toBe(before);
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
