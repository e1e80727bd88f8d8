// @ts-expect-error The interface is checked without the types of Node, in which only its tests run.
import { createServer } from 'node:http';
import { afterAll, vi } from 'vitest';
import type { ChatStreamEvent } from '#shared/chat/chat-events.js';

type Request = AsyncIterable<Uint8Array> & { url: string; headers: Record<string, string | undefined> };
export type Reply = {
  writeHead(status: number, headers?: Record<string, string>): Reply;
  write(text: string): void;
  end(text?: string): void;
  /** Breaks the connection. */
  destroy(): void;
  on(event: 'close', listener: () => void): void;
};
// biome-ignore lint/suspicious/noExplicitAny: each test knows what it sends and says what it expects
type Body = any;
export type Answer = (reply: Reply, body: Body) => unknown;
type ReceivedRequest = { path: string; author?: string; body: Body };

/** A server over real HTTP that plays scripted answers to the requests of the interface, and keeps those. */
export async function startChatServer() {
  const requests: ReceivedRequest[] = [];
  const answers = new Map<string, Answer>();

  const server = createServer(async (request: Request, reply: Reply) => {
    const decoder = new TextDecoder();
    let text = '';
    for await (const chunk of request) text += decoder.decode(chunk, { stream: true });
    const path = request.url.split('?')[0]!;
    const body = JSON.parse(text || '{}');
    requests.push({ path, author: request.headers['x-kestrelbay-actor'], body });
    await (answers.get(path) ?? json({}))(reply, body);
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  afterAll(() => {
    server.closeAllConnections();
    server.close();
  });

  const { fetch } = globalThis;
  vi.stubGlobal('fetch', (path: string, options?: RequestInit) =>
    fetch(`http://127.0.0.1:${server.address().port}${path}`, options),
  );
  return {
    requests,
    answers,
    bodyOf: (path: string) => requests.find((request) => request.path === path)?.body,
  };
}

export function json(body: object, status = 200): Answer {
  return (reply) => reply.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body));
}

export function stream(...events: ChatStreamEvent[]): Answer {
  return (reply) => {
    write(reply, ...events);
    reply.end();
  };
}

export function write(reply: Reply, ...events: ChatStreamEvent[]): void {
  for (const event of events) reply.write(`${JSON.stringify(event)}\n`);
}
