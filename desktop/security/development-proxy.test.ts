import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { createServer as createInterfaceServer } from 'vite';
import { afterAll, expect, test, vi } from 'vitest';
import { WebSocket, WebSocketServer } from 'ws';

const api = createServer((req, res) => res.end(req.headers.origin ?? 'no origin'));
await new Promise<void>((resolve) => api.listen(0, '127.0.0.1', resolve));
vi.stubEnv('PORT', String((api.address() as AddressInfo).port));
const interfaceServer = await createInterfaceServer({
  configFile: join(import.meta.dirname, '../../vite.config.ts'),
  logLevel: 'error',
  optimizeDeps: { noDiscovery: true, include: [] },
  server: { port: 0, strictPort: false, watch: null },
});
await interfaceServer.listen();
afterAll(async () => {
  await interfaceServer.close();
  api.close();
});

test.each([
  [{ 'sec-fetch-site': 'same-origin' }, 'http://localhost:5173'],
  [{ 'sec-fetch-site': 'cross-site' }, 'no origin'],
  [{ 'sec-fetch-site': 'cross-site', origin: 'https://evil.example' }, 'https://evil.example'],
])('in development, the API is told of a request with %j that it comes from %s', async (headers, origin) => {
  const [address] = interfaceServer.resolvedUrls!.local;
  expect(await (await fetch(`${address}api/settings`, { headers })).text()).toBe(origin);
});

test('in development, a window holds its connection to the shell through the interface server', async () => {
  const shell = new WebSocketServer({ server: api, path: '/shell/events' });
  shell.on('connection', (socket, { headers }) => socket.send(`${headers.origin} ${headers.cookie}`));
  const address = new URL('shell/events', interfaceServer.resolvedUrls!.local[0]);
  const headers = { cookie: 'kestrelbay-window=1' };
  const page = new WebSocket(address, 'key', { origin: 'http://localhost:5173', headers });
  const [told] = await once(page, 'message');
  expect(String(told)).toBe('http://localhost:5173 kestrelbay-window=1');
  page.terminate();
});
