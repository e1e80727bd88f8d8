import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import type { Duplex } from 'node:stream';
import express, { type Router } from 'express';
import { afterAll, vi } from 'vitest';
import { AUTH_HEADER, getApiToken } from '../security/api-auth.js';
import { rendererApiOriginState } from '../security/bound-api-origin.js';
import type { SettingsValues } from '../settings/settings.js';
import { findTestPort } from '../testing/find-test-port.js';
import { installErrorStages, installRequestStages } from './pipeline.js';
import type { ServiceLoaders } from './service-modules.js';
import { startEmbeddedServer } from './start-server.js';
import { createTestHost, type TestHost } from './test-host.js';

/** A server that ends with the test file, or with `close` before. */
export type TestServer = ReturnType<typeof createClient> & { close(): Promise<void> };

/** The whole server, with the files and the desktop that it works on. */
type ComposedTestServer = TestServer & { host: TestHost; profileDir: string };

const closers: (() => Promise<void>)[] = [];
// Registered while the test file loads, because a hook that a running test registers would never run.
afterAll(async () => {
  await Promise.all(closers.map((close) => close()));
});

type RouterOptions = { mountAt?: '/api' | '/'; isDev?: boolean };
type ComposedOptions = { settings?: Partial<SettingsValues>; serviceLoaders?: Partial<ServiceLoaders> };

/**
 * With a router: serves it alone, behind the real request pipeline. Paths are those of the router: `get('/bookmarks')`
 * asks for `/api/bookmarks`. `mountAt: '/'` is for a router of full paths.
 *
 * Without one: the whole server as it ships, over an empty data root with one profile.
 */
export function startTestServer(router: Router, options?: RouterOptions): Promise<TestServer>;
export function startTestServer(options?: ComposedOptions): Promise<ComposedTestServer>;
export function startTestServer(
  subject: Router | ComposedOptions = {},
  routerOptions: RouterOptions = {},
): Promise<TestServer> {
  return typeof subject === 'function' ? serveRouter(subject, routerOptions) : serveComposition(subject);
}

async function serveRouter(
  router: Router,
  { mountAt = '/api', isDev = false }: RouterOptions,
): Promise<TestServer> {
  // The client closes idle connections. If both did, a busy machine could send on one that is just being closed.
  const server = createServer({ keepAliveTimeout: 0 });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  // Lets the router's own calls to the API arrive here.
  rendererApiOriginState.markListening(server);

  const app = express();
  installRequestStages(app, {
    port,
    isDev,
    debugLog: () => {},
    activityLog: { logActivity: async () => {} },
    checkProfile: (_req, _res, next) => next(),
    injectMemoryContext: (_req, _res, next) => next(),
    reloadAnswers() {},
  });
  app.use(mountAt, router);
  installErrorStages(app, { isDev, debugLog() {} });
  server.on('request', app);
  return { ...createClient(port, mountAt), close: closeAtTheEnd(() => closeServer(server)) };
}

async function serveComposition({ settings, serviceLoaders }: ComposedOptions): Promise<ComposedTestServer> {
  const host = await createTestHost({ apiOrigin: rendererApiOriginState });
  // The assistant's panel would cover what other screens' tests press, and a slow test would see background work begin.
  await host.settings.saveSettings({
    lumoraChatOpenOnStartup: false,
    autoProcessOnStartup: false,
    ...settings,
  });
  const port = await findTestPort();
  process.env.PORT = String(port);
  await startEmbeddedServer(host, { serviceLoaders });
  const server = host.state.expressServer;
  if (!server) throw new Error(`The server did not start: ${JSON.stringify(host.shell.record.dialogs)}`);
  if (!server.listening) await once(server, 'listening');
  // The server counts the connections of open windows no longer as its own, and yet would wait for them.
  const windows: Duplex[] = [];
  server.on('upgrade', (_request, socket) => void windows.push(socket));

  const close = closeAtTheEnd(async () => {
    host.shell.app.quit();
    for (const window of windows) window.destroy();
    await closeServer(server);
    // The application writes its last things, unless a window has refused to close.
    await vi.waitUntil(() => host.shell.record.exitCode !== null || host.shell.windows().length > 0);
    await host.remove();
  });
  return { ...createClient(port, '/api'), close, host, profileDir: join(host.dataRoot, 'users', 'tester') };
}

/** Closes once, at the end of the test file at the latest. */
function closeAtTheEnd(close: () => Promise<void>): () => Promise<void> {
  let closed: Promise<void> | undefined;
  const closeOnce = () => {
    closed ??= close();
    return closed;
  };
  closers.push(closeOnce);
  return closeOnce;
}

async function closeServer(server: Server): Promise<void> {
  const closed = new Promise((resolve) => server.close(resolve));
  server.closeAllConnections();
  await closed;
}

/** Calls the server as the interface does. Answers that say they are JSON come parsed, others as text. */
function createClient(port: number, basePath: '/api' | '/') {
  const url = `http://127.0.0.1:${port}`;
  const token = getApiToken();

  /** For all that the short forms do not tell, such as headers, uploads and streams. */
  function request(path: string, { headers, ...init }: RequestInit = {}): Promise<Response> {
    const fullPath = basePath === '/' || path.startsWith('/api/') ? path : `/api${path}`;
    const withToken = new Headers(headers);
    withToken.set(AUTH_HEADER, token);
    return fetch(`${url}${fullPath}`, { ...init, headers: withToken });
  }

  async function call(method: string, path: string, content?: unknown) {
    const response = await request(path, {
      method,
      ...(content !== undefined && {
        headers: { 'content-type': 'application/json' },
        body: JSON.stringify(content),
      }),
    });
    const isJson = response.headers.get('content-type')?.includes('json');
    // biome-ignore lint/suspicious/noExplicitAny: each test knows what it asked for and says what it expects
    const body: any = isJson ? await response.json() : await response.text();
    return { status: response.status, body };
  }

  return {
    url,
    token,
    request,
    get: (path: string) => call('GET', path),
    post: (path: string, content?: unknown) => call('POST', path, content),
    put: (path: string, content?: unknown) => call('PUT', path, content),
    patch: (path: string, content?: unknown) => call('PATCH', path, content),
    delete: (path: string, content?: unknown) => call('DELETE', path, content),
  };
}
