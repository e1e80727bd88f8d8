import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { afterAll, vi } from 'vitest';

type Answer = { status?: number; headers?: Record<string, string>; body: unknown };
type Received = { path: string; query: URLSearchParams; form: URLSearchParams; token?: string };

/** An X API on this machine for one test file. Each path answers what the test has set, the last answer again and again. */
export async function startFakeX() {
  const answers = new Map<string, Answer[]>();
  const received: Received[] = [];
  const server = createServer(async (req, res) => {
    const { pathname: path, searchParams: query } = new URL(req.url!, 'http://x');
    const form = new URLSearchParams(await text(req));
    received.push({ path, query, form, token: req.headers.authorization?.replace('Bearer ', '') });
    const queue = answers.get(path) ?? [];
    const {
      status = 200,
      headers,
      body,
    } = (queue.length > 1 ? queue.shift() : queue[0]) ?? {
      status: 404,
      body: 'Not Found',
    };
    res.writeHead(status, headers).end(typeof body === 'string' ? body : JSON.stringify(body));
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  vi.stubEnv('X_API_BASE_URL', `http://127.0.0.1:${(server.address() as AddressInfo).port}`);
  afterAll(() => {
    server.closeAllConnections();
    server.close();
  });
  return {
    set: (path: string, ...queue: Answer[]) => void answers.set(path, queue),
    /** What has come since the last look. */
    take: (path: string) => received.splice(0).filter((request) => request.path === path),
  };
}
