import { expect, test, vi } from 'vitest';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import type { CanvasOps } from '../canvas/controller/canvas-ops.js';
import { createTestCanvas } from '../canvas/controller/test-canvas.js';
import { deleteNodes, removeNodes } from '../canvas/controller/user-changes.js';
import { takeBackLast } from '../canvas/controller/way-back.js';

const REST_MS = 60_000;
const place = { position: { x: 0, y: 0 } };
const part = (id: string): CanvasNode => ({
  ...{ id, type: 'gptResponse', ...place },
  data: { turnId: 't', content: id, streamStatus: 'streaming' },
});

/** A question that is being answered, and what memory is told of it. */
function openCanvas() {
  vi.useFakeTimers();
  vi.stubGlobal('navigator', {});
  const changes: string[] = [];
  vi.stubGlobal('fetch', async (path: string, { body = '{}' }: { body?: string } = {}) => {
    changes.push(`${path.split('/').at(-1)} ${JSON.parse(body).turnIds}`);
    return Response.json({ success: true });
  });
  const question = { id: 'q', type: 'gptInput', ...place, data: { turnIds: ['t'], userMessage: 'Who?' } };
  const edges = [{ id: 'e', source: 'q', target: 'a' }];
  return { changes, ...createTestCanvas({ nodes: [question, part('a')], edges }) };
}

test.each([
  ['is taken back', (canvas: CanvasOps) => takeBackLast(canvas)],
  ['has more to come', (canvas: CanvasOps) => canvas.setNodes((nodes) => [...nodes, part('b')])],
])(
  'memory follows an answer that is deleted on its way, and comes back with one that %s',
  async (_, show) => {
    const { canvas, changes } = openCanvas();
    deleteNodes(canvas, ['a']);
    await vi.advanceTimersByTimeAsync(0);
    expect(changes).toEqual(['forget t']);
    show(canvas);
    await vi.advanceTimersByTimeAsync(REST_MS);
    expect(new Set(changes)).toEqual(new Set(['forget t', 'remember t']));
  },
);

test('memory stays as it is when an agent removes nodes, or the user one in which nothing was said', async () => {
  const { canvas, changes, toasts } = openCanvas();
  canvas.setNodes((nodes) => [...nodes, { id: 'next', type: 'gptInput', ...place, data: {} }]);
  deleteNodes(canvas, ['next']);
  removeNodes(canvas, ['q', 'a'], { message: 'An agent removed them' });
  takeBackLast(canvas);
  await vi.advanceTimersByTimeAsync(REST_MS);
  expect(changes).toEqual([]);
  expect(toasts).toEqual(['Deleted.', 'An agent removed them']);
});
