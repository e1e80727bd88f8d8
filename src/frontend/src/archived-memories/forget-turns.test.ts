import { expect, test, vi } from 'vitest';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { createTestCanvas } from '../canvas/controller/test-canvas.js';
import { deleteNodes, removeNodes } from '../canvas/controller/user-changes.js';
import { takeBackLast } from '../canvas/controller/way-back.js';

const REST_MS = 60_000;
const place = { position: { x: 0, y: 0 } };
const part = (id: string): CanvasNode => ({
  ...{ id, type: 'gptResponse', ...place },
  data: { turnId: 't', content: id, streamStatus: 'streaming' },
});

/** A question that is being answered, and a server that remembers one memory of each turn. */
function openCanvas() {
  vi.useFakeTimers();
  vi.stubGlobal('navigator', {});
  const changes: string[] = [];
  vi.stubGlobal('fetch', async (path: string, { body = '{}' }: { body?: string } = {}) => {
    const { turnIds = [], ids = [] } = JSON.parse(body);
    const [, change] = path.match(/archived-memories\/(\w+)$/) ?? [];
    if (change) changes.push(`${change} ${ids}`);
    return Response.json({ ids: turnIds });
  });
  const question = { id: 'q', type: 'gptInput', ...place, data: { turnIds: ['t'], userMessage: 'Who?' } };
  const edges = [{ id: 'e', source: 'q', target: 'a' }];
  return { changes, canvas: createTestCanvas({ nodes: [question, part('a')], edges }).canvas };
}

test.each([
  ['it has ended', () => {}, ['archive t', 'restore t']],
  ['more of it has come', (add: () => void) => add(), []],
])('memory follows an answer that was deleted on its way once %s', async (_, goOn, expected) => {
  const { canvas, changes } = openCanvas();
  deleteNodes(canvas, ['a']);
  goOn(() => canvas.setNodes((nodes) => [...nodes, part('b')]));
  await vi.advanceTimersByTimeAsync(REST_MS);
  takeBackLast(canvas);
  await vi.advanceTimersByTimeAsync(REST_MS);
  expect(changes).toEqual(expected);
});

test('what the user takes back at once, or an agent removes, memory keeps', async () => {
  const { canvas, changes } = openCanvas();
  deleteNodes(canvas, ['q', 'a']);
  takeBackLast(canvas);
  removeNodes(canvas, ['q', 'a'], { message: 'An agent removed them' });
  takeBackLast(canvas);
  await vi.advanceTimersByTimeAsync(REST_MS);
  expect(changes).toEqual([]);
});
