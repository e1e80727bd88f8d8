/*
 * Runs the embedded server against a headless desktop and a temporary data root, and checks what
 * the user and the disk get to see. The cases cover failed starts, the listening address and a
 * profile repaired at startup. Each test gets a fresh host, window and port from the hooks, then
 * prepares its settings or files before calling `startEmbeddedServer`, which reads them as it
 * starts.
 */
import { existsSync } from 'node:fs';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ShellWindow } from '../shell/desktop-shell.js';
import { findTestPort } from '../testing/find-test-port.js';
import { createProfileRegistry } from '../utils/system/profiles/profile-registry.js';
import { startEmbeddedServer } from './start-server.js';
import { createTestHost, type TestHost } from './test-host.js';

let host: TestHost;
let window: ShellWindow;

beforeEach(async () => {
  vi.stubEnv('PORT', String(await findTestPort()));
  // The window comes from the host's own shell and so cannot exist yet. The function reads the
  // variable when called, by which time the next line has filled it.
  host = await createTestHost({ getMainWindow: () => window });
  window = host.shell.createWindow({ title: 'Main', width: 100, height: 100, page: {} });
});

afterEach(async () => {
  host.shell.app.quit();
  // Null after a failed start, hence the optional call. The files go last, once the application
  // has been told to quit.
  host.state.expressServer?.close();
  await host.remove();
  // Also undoes the direct write to `process.env.PORT` in the test of the taken port, because PORT
  // was stubbed before it.
  vi.unstubAllEnvs();
});

const statusEvents = () => host.shell.user.received(window, 'server-status').map(([event]) => event);

test.each(['127.0.0.1', '::1'])(
  'a port that is taken on %s is reported, and the window can be closed',
  async (address) => {
    const other = createServer();
    // Port 0 lets the system pick a free port, which is then read back and given to the server as
    // its own.
    await new Promise<void>((resolve) => other.listen(0, address, resolve));
    process.env.PORT = String((other.address() as { port: number }).port);
    await startEmbeddedServer(host);

    // The failure may surface after the start has resolved, so the notice is polled for. The other
    // server keeps the port until then.
    await vi.waitFor(() =>
      expect(host.shell.record.windowActions).toContainEqual({ window, action: 'loadNotice' }),
    );
    other.close();
    expect(statusEvents()).toEqual([
      {
        type: 'server-start-error',
        error: expect.stringContaining('No available ports'),
        timestamp: expect.any(String),
      },
    ]);
    // A failed start leaves no trace of a running server: no server object, no origin and no port
    // file for others to read.
    expect(host.state).toMatchObject({ serverJustStarted: false, expressServer: null });
    expect(host.apiOrigin.getOrigin()).toBeNull();
    expect(existsSync(join(host.dataRoot, 'logs', 'server-port'))).toBe(false);
  },
);

test('a feature that cannot be built keeps the whole server from listening, and the user hears of it', async () => {
  const error = 'The notebook is broken';
  const serviceLoaders = { notebook: () => Promise.reject(new Error(error)) };
  await startEmbeddedServer(host, { serviceLoaders });
  expect(statusEvents()).toMatchObject([{ type: 'server-start-error', error }]);
  expect(host.state.expressServer).toBeNull();

  // With its window closed, the second start has nowhere to send a status event, and the same
  // message has to arrive as a dialog.
  window.close();
  await startEmbeddedServer(host, { serviceLoaders });
  expect(host.shell.record.dialogs).toMatchObject([{ options: { type: 'error', message: error } }]);
});

test.each([
  { lanBindEnabled: false, address: '127.0.0.1' },
  { lanBindEnabled: true, address: '0.0.0.0' },
])(
  'the server listens on $address and the main window gets the interface',
  async ({ lanBindEnabled, address }) => {
    await host.settings.saveSettings({ lanBindEnabled });
    await startEmbeddedServer(host);
    await vi.waitFor(() => expect(window.page.mainFrame?.url).toBe(`http://localhost:${process.env.PORT}/`));
    expect(host.state.expressServer?.address()).toMatchObject({ address });
    expect(statusEvents()).toMatchObject([{ type: 'server-ready', port: Number(process.env.PORT) }]);
  },
);

test('the profile of the coding assistant is listed among the assistants from now on', async () => {
  const registry = createProfileRegistry({ profilesRoot: join(host.dataRoot, 'users') });
  await mkdir(join(host.dataRoot, 'users'));
  await registry.create({ id: 'claude-code', name: 'Claude' });
  const file = join(host.dataRoot, 'users', 'claude-code', 'profile.json');
  // Overwrites the metadata with one that lacks a type. The extra `since` shows that marking the
  // profile keeps the other fields.
  await writeFile(file, JSON.stringify({ name: 'Claude', since: 2024 }));
  await startEmbeddedServer(host);
  expect(JSON.parse(await readFile(file, 'utf8'))).toEqual({ name: 'Claude', since: 2024, type: 'ai' });
});
