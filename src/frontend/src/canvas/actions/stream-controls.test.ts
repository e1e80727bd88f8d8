import { expect, test, vi } from 'vitest';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { createTestCanvas } from '../controller/test-canvas.js';
import { findAuthor } from '../streams/message-author.js';
import { _rtAbortMap } from './abort-map.js';
import type { ChatActions } from './chat-actions.js';
import { createStreamControls } from './stream-controls.js';

const ASKED: CanvasNode = {
  id: 'ask',
  type: 'localChatInput',
  position: { x: 10, y: 20 },
  style: { width: 520 },
  data: {
    label: 'Sent to Local ✓',
    userMessage: 'When do I leave?',
    model: 'tiny.gguf',
    threadId: 'thread-1',
    isLocked: true,
  },
};

function start(node: CanvasNode = ASKED) {
  const { canvas } = createTestCanvas({
    nodes: [{ id: 'profile', position: { x: 0, y: 0 }, data: {} }, node],
    edges: [
      { id: 'in', source: 'profile', target: 'ask' },
      { id: 'out', source: 'ask', target: 'profile' },
    ],
  });
  const submitLocalChatStream = vi.fn();
  const actions = { submitLocalChatStream } as unknown as ChatActions;
  return { canvas, submitLocalChatStream, controls: createStreamControls(canvas, actions) };
}

test('a retry sends the message again from a copy on a branch of its own', () => {
  const { canvas, submitLocalChatStream, controls } = start();
  controls.branchRetry('ask');
  const copy = canvas.getNodes()[2]!;
  expect(copy).toEqual({
    id: expect.stringMatching(/^branch_ask_.{4}$/),
    type: 'localChatInput',
    position: { x: expect.any(Number), y: 20 },
    style: { width: 520 },
    data: {
      label: 'Sent to Local ✓',
      userMessage: 'When do I leave?',
      source: 'user',
      interactionState: 'processing',
      threadId: 'thread-1',
      model: 'tiny.gguf',
      branchOf: 'ask',
    },
  });
  expect(canvas.getEdges()[2]).toMatchObject({ source: 'profile', target: copy.id });
  expect(canvas.getEdges()).toHaveLength(3);
  expect(submitLocalChatStream).toHaveBeenCalledWith('When do I leave?', copy.id);

  // The next one must not hide it.
  controls.branchRetry('ask');
  const columns = canvas
    .getNodes()
    .slice(1)
    .map(({ position }) => position.x)
    .toSorted((a, b) => a - b);
  expect(columns[1]).toBeGreaterThan(columns[0]! + 520);
  expect(columns[2]).toBeGreaterThan(columns[1]! + 520);
});

test('an answer that was sent on is not taken for words of the user when it is sent again', () => {
  const { canvas, controls } = start({ ...ASKED, data: { ...ASKED.data, source: 'gpt' } });
  controls.branchRetry('ask');
  expect(findAuthor(canvas.getNodes()[2]!, 'When do I leave?')).toBe('gpt');
});

test('a retry that nothing can send waits for the user', () => {
  const { canvas, controls } = start({ ...ASKED, type: 'enhancedLumoraInput' });
  controls.branchRetry('ask');
  expect(canvas.getNodes()[2]!.data.interactionState).toBe('ready');
});

test('a node that has never sent cannot be retried', () => {
  const { canvas, controls } = start({ ...ASKED, data: {} });
  controls.branchRetry('ask');
  expect(canvas.getNodes()).toHaveLength(2);
});

test('a cancelled roundtable ends its request and says so', () => {
  const { canvas, controls } = start();
  const request = new AbortController();
  _rtAbortMap.set('ask', request);
  controls.cancelRoundtableStream('ask');
  expect(request.signal.aborted).toBe(true);
  expect(canvas.getNode('ask')?.data).toMatchObject({
    canceled: true,
    synthesisProcess: { stage: 'complete', progress: 100 },
  });
});
