import { spawn } from 'node:child_process';
import { existsSync, mkdirSync, statSync } from 'node:fs';
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import express from 'express';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { fileQueue } from '#base/files/work-queue.js';
import { createBoundApiOriginAttempt, rendererApiOriginState } from '../security/bound-api-origin.js';
import { choosePort, startListening } from '../server/listen.js';
import type { ServerHost } from '../server/server-host.js';
import { createHeadlessShell } from '../shell/headless-shell.js';
import { findTestPort } from '../testing/find-test-port.js';
import type { UserMcpServerHandle } from '../utils/tools/mcp-servers/run-server.js';
import { findAvailablePort } from './find-available-port.js';
import { startApplication } from './start-application.js';

const applicationDir = join(import.meta.dirname, '../..');
let folder: string;
let host: ServerHost | null;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'application-'));
  vi.stubEnv('KESTRELBAY_DATA_ROOT', join(folder, 'data'));
  vi.stubEnv('PORT', String(await findTestPort()));
  // The application's own handlers would hide the faults of these tests.
  vi.spyOn(process, 'on').mockReturnValue(process);
  vi.spyOn(console, 'error').mockReturnValue();
  host = null;
});

afterEach(async () => {
  host?.state.expressServer?.close();
  rendererApiOriginState.clear();
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
  await fileQueue.drain();
  await rm(folder, { recursive: true });
});

/** The application with its real life cycle and listener, and one route in place of the whole API. */
async function start(options: Parameters<typeof createHeadlessShell>[0] = {}, platform?: NodeJS.Platform) {
  const shell = createHeadlessShell({ isPackaged: true, userDataDir: join(folder, 'settings'), ...options });
  const clock = createTestClock();
  await startApplication({
    shell,
    applicationDir,
    platform,
    async startServer(serverHost) {
      host = serverHost;
      const app = express();
      app.get('/api/health', (_req, res) => void res.json({ status: 'ok' }));
      const heldPort = await choosePort(serverHost);
      await new Promise<void>((resolve) => {
        startListening({
          app,
          host: serverHost,
          heldPort,
          originAttempt: createBoundApiOriginAttempt(rendererApiOriginState),
          onListening: resolve,
          clock,
        });
      });
    },
  });
  const pageUrl = `http://localhost:${process.env.PORT}/`;
  const window = shell.windows()[0]!;
  if (window) await vi.waitFor(() => expect(window.page.mainFrame?.url).toBe(pageUrl));
  const endProtection = () => clock.advance(15_000);
  return { shell, window, pageUrl, endProtection };
}

const logFile = (name: string) => join(folder, 'data', 'logs', name);

test('the interface is loaded and trusted only once our own server listens', async () => {
  const shell = createHeadlessShell({ isPackaged: true, userDataDir: join(folder, 'settings') });
  async function checkBeforeBind() {
    const window = shell.windows()[0]!;
    const strangersPage = `http://localhost:${process.env.PORT}/`;
    expect(window.page.mainFrame).toBeNull();
    // However long the user takes to choose a profile, nobody else gets the port.
    await expect(findAvailablePort(Number(process.env.PORT), 1)).rejects.toThrow('No available ports');
    await window.page.load(strangersPage);
    await expect(shell.user.call(window, 'app:getVersion')).rejects.toThrow('IPC request denied');
    expect(shell.user.request(window, `${strangersPage}api/settings`)).toEqual({});
  }
  // The application reports what is thrown here to its user, so the test has to look itself.
  const startServer = vi.fn(checkBeforeBind);
  await startApplication({ shell, applicationDir, startServer });
  await startServer.mock.results[0]!.value;
});

test.skipIf(process.platform === 'win32').each([
  ['is closed to other accounts', false, 0o700],
  ['stays open where the user has made it so', true, 0o755],
])('the folder with all data %s', async (_name, isThere, mode) => {
  const dataRoot = join(folder, 'data');
  if (isThere) mkdirSync(dataRoot, { mode });
  await start();
  await vi.waitFor(() => expect(statSync(dataRoot).mode & 0o777).toBe(mode));
});

test('a damaged installation is reported to the user', async () => {
  const shell = createHeadlessShell({ isPackaged: true, userDataDir: join(folder, 'settings') });
  await startApplication({
    shell,
    applicationDir,
    startServer: () => Promise.reject(new Error('Cannot find package')),
  });
  const [window] = shell.windows();
  expect(shell.record.windowActions).toContainEqual({ window, action: 'loadNotice' });
  expect(window!.isVisible()).toBe(true);
});

test('the running window speaks for the user: API token, policy and bridge', async () => {
  const { shell, window, pageUrl } = await start({ version: '1.2.3' });
  expect(window.isVisible()).toBe(true);
  expect(shell.user.request(window, `${pageUrl}api/settings`)).toHaveProperty('x-kestrelbay-auth');
  expect(shell.user.receive(window, pageUrl, { resourceType: 'mainFrame' })).toHaveProperty(
    'Content-Security-Policy',
  );
  expect(await shell.user.call(window, 'app:getVersion')).toBe('1.2.3');
  expect(await shell.user.call(window, 'settings:isConfigured')).toBe(false);
  expect(await shell.user.call(window, 'update:status')).toMatchObject({ checking: false, available: null });
});

test('quitting ends MCP children and the server and removes the discovery files, also right after the start', async () => {
  const { shell, window } = await start();
  await vi.waitFor(() => expect(existsSync(logFile('server-auth'))).toBe(true));
  const child = spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)'], { stdio: 'ignore' });
  const ended = new Promise((resolve) => child.once('exit', resolve));
  host!.state.userMcpServers.set('notes', { process: child } as UserMcpServerHandle);
  const server = host!.state.expressServer!;

  shell.user.closeWindow(window);
  expect(window.isVisible()).toBe(true);
  shell.user.clickMenu('File', 'Quit');
  await ended;
  await expect.poll(() => shell.record.exitCode).toBe(0);
  expect(server.listening).toBe(false);
  expect(rendererApiOriginState.getOrigin()).toBeNull();
  expect([existsSync(logFile('server-port')), existsSync(logFile('server-auth'))]).toEqual([false, false]);
});

test('closing hides to the tray; switched off, it ends the application', async () => {
  const { shell, window, endProtection } = await start();
  await endProtection();
  shell.user.closeWindow(window);
  expect(window.isVisible()).toBe(false);
  shell.user.launchAgain();
  expect(window.isVisible()).toBe(true);
  shell.user.closeWindow(window);
  shell.user.doubleClickTray();
  expect(window.isVisible()).toBe(true);

  shell.user.clickTray('Disable minimize to tray');
  expect(shell.user.menus.tray.map(({ label }) => label)).toContain('Enable minimize to tray');
  shell.user.closeWindow(window);
  await expect.poll(() => shell.record.exitCode).toBe(0);
  expect(existsSync(logFile('server-port'))).toBe(false);
});

test.each(['linux', 'darwin'] as const)(
  'on %s closing ends the application where no tray could bring it back',
  async (platform) => {
    const { shell, window, endProtection } = await start({ hasTray: false }, platform);
    await endProtection();
    shell.user.closeWindow(window);
    await expect.poll(() => shell.record.exitCode).toBe(0);
    expect(rendererApiOriginState.getOrigin()).toBeNull();
  },
);

test('a switch of profile saves the request, runs the quit steps and starts anew', async () => {
  const { shell } = await start();
  const { settings } = host!;
  await settings.saveSettings({ activeProfileId: 'ana', lastProfileId: 'ana' });
  const writePendingWork = vi.fn();
  shell.app.on('before-quit', writePendingWork);

  // The page asks first while an answer is on its way.
  host!.state.awaitedAnswers = 1;
  shell.user.clickMenu('File', 'User Profiles...');
  expect(shell.record.sent.at(-1)).toMatchObject({ channel: 'profiles-wanted' });
  expect(shell.record.isRelaunched).toBe(false);
  host!.state.awaitedAnswers = 0;
  shell.user.clickMenu('File', 'User Profiles...');
  await vi.waitFor(() => expect(shell.record).toMatchObject({ isRelaunched: true, exitCode: 0 }));
  const { activeProfileId, lastProfileId, forceProfileSelector } = settings.getSettings();
  expect([activeProfileId, lastProfileId, forceProfileSelector]).toEqual([undefined, undefined, true]);
  expect(writePendingWork).toHaveBeenCalledOnce();
});

test('a second instance ends without a trace', async () => {
  const { shell } = await start({ isSecondInstance: true });
  await expect.poll(() => shell.record.exitCode).toBe(0);
  expect(shell.windows()).toEqual([]);
  expect(existsSync(join(folder, 'data'))).toBe(false);
});

test('conversations that earlier versions left in the logs are gone after the start', async () => {
  await mkdir(join(folder, 'data', 'logs'), { recursive: true });
  await writeFile(logFile('last-prompt.txt'), 'private');
  await start({ hasTray: false });
  await expect.poll(() => existsSync(logFile('last-prompt.txt'))).toBe(false);
  expect(await readFile(logFile('kestrelbay-debug.log'), 'utf8')).not.toContain('developer-event');
});

test('a relative data root stops the start before anything is written', async () => {
  vi.stubEnv('KESTRELBAY_DATA_ROOT', 'data');
  await expect(start()).rejects.toThrow('KESTRELBAY_DATA_ROOT must be an absolute path');
});
