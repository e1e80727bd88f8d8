import { beforeEach, vi } from 'vitest';
import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { createTestCanvas } from '../controller/test-canvas.js';
import { shownSize } from '../layout/node-size.js';
import { createStreamSubmitters } from './stream-submitters.js';
import { json, startChatServer } from './test-chat-server.js';

export type Submitters = ReturnType<typeof createStreamSubmitters>;

export const said = (text: string): ChatStreamEvent => ({ type: 'assistantText', text });
export const wrote = (text: string): ChatStreamEvent => ({ type: 'text-piece', text });
export const started = (id: string, name: string): ChatStreamEvent => ({
  type: 'tool-start',
  tool: { id, name, args: { path: 'a.md' } },
});
export const finished = (
  id: string,
  name: string,
  result: unknown = 'ok',
  status: 'success' | 'error' = 'success',
): ChatStreamEvent => ({ type: 'tool-result', tool: { id, name }, result, status });
export const done = (text: string): ChatStreamEvent => ({ type: 'done', result: { text } });

/** Other tests may keep the machine busy. */
export const until = (condition: () => unknown) => vi.waitUntil(condition, 10_000);

export const INPUT: CanvasNode = {
  id: 'in',
  type: 'gptInput',
  position: { x: 100, y: 50 },
  width: 520,
  data: { label: 'Your turn...', threadId: 'thread-1' },
};

/** A server with a script, and local storage, both empty before each test. */
export async function prepareConversations() {
  const server = await startChatServer();
  const stored = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  });
  beforeEach(() => {
    for (const level of ['log', 'debug', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
    server.answers.clear();
    server.answers.set('/api/chat/answers', json({ error: 'There is no such answer' }, 404));
    server.answers.set('/api/past-conversations/test-graph/turns/forget', json({ success: true }));
    server.requests.length = 0;
    stored.clear();
    stored.set('followupDelayMs', '0');
  });
  return { ...server, stored };
}

/** Whether the nodes are read from top to bottom: each begins below the end of the one before. */
export function isColumn(nodes: CanvasNode[]): boolean {
  return nodes.every((node, index) => {
    const before = nodes[index - 1];
    if (!before) return true;
    const end = before.position.y + shownSize(before).height;
    return node.position.x === before.position.x && node.position.y > end && node.position.y < end + 50;
  });
}

export function openConversation({
  nodes = [INPUT],
  edges = [],
}: {
  nodes?: CanvasNode[];
  edges?: CanvasEdge[];
} = {}) {
  const { canvas, toasts, untilTurnsEnd } = createTestCanvas({ nodes, edges });
  const submitters = createStreamSubmitters(canvas);
  const submit = (action: keyof Submitters, message = 'Hello', id = 'in') =>
    submitters[action](message, id, 'tiny.gguf');
  /** Submits, and gives the nodes once the answer has come to its end. */
  async function send(action: keyof Submitters, message?: string) {
    submit(action, message);
    await untilTurnsEnd();
    return canvas.getNodes();
  }
  return { canvas, toasts, untilTurnsEnd, submit, send };
}
