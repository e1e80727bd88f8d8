import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, test, vi } from 'vitest';
import { createHeadlessShell } from '../shell/headless-shell.js';
import { createApiAuthHeaderListener } from './api-auth-header.js';
import { createBoundApiOriginAttempt, createBoundApiOriginState } from './bound-api-origin.js';
import {
  createContentSecurityPolicy,
  createContentSecurityPolicyForMeta,
  createRendererCspHeaderListener,
} from './content-security-policy.js';
import { applyRendererSecurity, createSecureWebPreferences } from './renderer-security.js';
import { registerTrustedIpcHandle } from './trusted-calls.js';
import { createTrustedRendererUrl } from './trusted-url.js';

const server = createServer();
await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
afterAll(() => server.close());
const { port } = server.address() as AddressInfo;
const pageUrl = createTrustedRendererUrl({ isDev: false, port });

async function openWindow() {
  const shell = createHeadlessShell();
  const window = shell.createWindow({ title: '', width: 1, height: 1, page: createSecureWebPreferences() });
  await window.page.load(pageUrl);
  return { shell, window };
}

test.each([0, 70_000, Number.NaN])('a window cannot be given port %s', (port) => {
  expect(() => createTrustedRendererUrl({ isDev: false, port })).toThrow('valid production renderer port');
  expect(createTrustedRendererUrl({ isDev: true, port })).toBe('http://localhost:5173/');
});

test('the settings that keep a page away from the main process always win', () => {
  expect(createSecureWebPreferences({ sandbox: false, nodeIntegration: true, webSecurity: false })).toEqual({
    sandbox: true,
    nodeIntegration: false,
    contextIsolation: true,
    webSecurity: true,
  });
});

test('a page stays at its address, and only harmless links open outside', async () => {
  const { shell, window } = await openWindow();
  const onExternalOpenError = vi.fn(() => {
    throw new Error('the log is full');
  });
  const { openExternal } = shell;
  applyRendererSecurity({
    webContents: window.page,
    trustedRendererUrl: pageUrl,
    openExternal: (url) =>
      url.includes('broken') ? Promise.reject(new Error('no browser')) : openExternal(url),
    onExternalOpenError,
  });
  expect(shell.user.navigate(window, `${pageUrl}other`)).toBe(false);
  expect(shell.user.navigate(window, 'https://example.org/')).toBe(false);
  expect(shell.user.navigate(window, `http://LOCALHOST:${port}`)).toBe(true);

  for (const url of [
    'https://example.org/page',
    'mailto:ana@example.org',
    'HTTPS://example.org/',
    'https://ana:secret@example.org/',
    'http://example.org/',
    'mailto:',
    'file:///etc/hosts',
    'not an address',
    'https://broken.example/',
    `${pageUrl}api/scheduled-tasks/t1/output/latest`,
    `${pageUrl}api/scheduled-tasks/t1`,
  ]) {
    shell.user.requestWindow(window, url);
  }
  await vi.waitFor(() => expect(onExternalOpenError).toHaveBeenCalledOnce());
  expect(shell.record.openedUrls).toEqual([
    'https://example.org/page',
    'mailto:ana@example.org',
    `${pageUrl}api/scheduled-tasks/t1/output/latest`,
  ]);
});

test('the bridge answers the trusted page and nobody else', async () => {
  const { shell, window } = await openWindow();
  const other = shell.createWindow({ title: '', width: 1, height: 1, page: {} });
  await other.page.load(pageUrl);
  let trustedUrl: string | null = pageUrl;
  registerTrustedIpcHandle({
    calls: shell.calls,
    channel: 'greet',
    getTrustedWindow: () => window,
    getTrustedUrl: () => trustedUrl,
    handler: (_event, name) => `Hello ${name}`,
  });
  const { user } = shell;
  const innerFrame = { url: pageUrl, detached: false };
  const denied = 'IPC request denied';

  expect(await user.call(window, 'greet', 'Ana')).toBe('Hello Ana');
  await expect(user.call(other, 'greet')).rejects.toThrow(denied);
  await expect(user.callFrom({ sender: window.page, senderFrame: innerFrame }, 'greet')).rejects.toThrow(
    denied,
  );
  trustedUrl = null;
  await expect(user.call(window, 'greet')).rejects.toThrow(denied);
  trustedUrl = pageUrl;
  const oldFrame = window.page.mainFrame;
  user.navigate(window, 'https://example.org/');
  await expect(user.call(window, 'greet')).rejects.toThrow(denied);
  await expect(user.callFrom({ sender: window.page, senderFrame: oldFrame }, 'greet')).rejects.toThrow(
    denied,
  );
  window.destroy();
  await expect(user.call(window, 'greet')).rejects.toThrow(denied);
});

test('only the page’s own API requests to the listening server carry the token', async () => {
  const { shell, window } = await openWindow();
  const origin = createBoundApiOriginState();
  shell.webSession.onBeforeSendHeaders(
    { hosts: ['localhost', '127.0.0.1'] },
    createApiAuthHeaderListener({
      getTrustedWindow: () => window,
      getApiOrigin: origin.getOrigin,
      getApiToken: () => 'the-token',
      authHeader: 'x-auth',
    }),
  );
  const request = (url: string, details = {}) =>
    shell.user.request(window, url, { headers: { accept: '*/*' }, ...details });
  const api = `http://localhost:${port}/api/notes`;
  const unchanged = { accept: '*/*' };

  expect(request(api)).toEqual(unchanged);
  origin.markListening(server);
  expect(request(api)).toEqual({ ...unchanged, 'x-auth': 'the-token' });
  expect(request(`http://localhost:${port}/API/notes`)).toHaveProperty('x-auth');
  expect(request(`http://127.0.0.1:${port}/api/notes`)).toEqual(unchanged);
  expect(request(`http://localhost:${port + 1}/api/notes`)).toEqual(unchanged);
  expect(request(`http://localhost:${port}/assets/api/x`)).toEqual(unchanged);
  expect(request(api, { frame: { url: pageUrl, detached: false } })).toEqual(unchanged);
  expect(shell.user.request(null, api)).toEqual({});
  origin.clear(server);
  expect(request(api)).toEqual(unchanged);
});

test('a failed start forgets its own server only, and a stopped server is forgotten by itself', async () => {
  const state = createBoundApiOriginState();
  const running = createBoundApiOriginAttempt(state);
  const stopped = createServer();
  await new Promise<void>((resolve) => running.track(stopped).listen(0, '127.0.0.1', resolve));
  expect(running.markListening()).toBe(true);

  createBoundApiOriginAttempt(state).fail();
  const second = createBoundApiOriginAttempt(state);
  second.track(createServer());
  second.fail();
  expect(state.getOrigin()).toBe(`http://localhost:${(stopped.address() as AddressInfo).port}`);

  await new Promise((resolve) => stopped.close(resolve));
  expect(state.getOrigin()).toBeNull();
  expect(second.markListening()).toBe(false);
});

test('the interface’s document, and nothing else, gets the interface’s policy', async () => {
  const { shell, window } = await openWindow();
  const policy = createContentSecurityPolicy({ isDev: false });
  const listener = createRendererCspHeaderListener({ trustedRendererUrl: pageUrl, policy });
  shell.webSession.onHeadersReceived({ hosts: ['localhost'] }, listener);
  const headers = { 'content-security-policy': ["default-src 'self'"], etag: ['1'] };
  const receive = (url: string, resourceType: 'mainFrame' | 'subFrame') =>
    shell.user.receive(window, url, { resourceType, headers });

  expect(receive(pageUrl, 'mainFrame')).toEqual({ 'Content-Security-Policy': [policy], etag: ['1'] });
  expect(receive(pageUrl, 'subFrame')).toEqual(headers);
  expect(receive(`${pageUrl}preview/x`, 'mainFrame')).toEqual(headers);
});

test('development only adds the socket of its own server to the policy', () => {
  const packaged = createContentSecurityPolicy({ isDev: false });
  expect(createContentSecurityPolicy({ isDev: true }).replace(' ws://localhost:5173', '')).toBe(packaged);
  expect(createContentSecurityPolicyForMeta({ isDev: false })).toBe(
    packaged.replace("frame-ancestors 'none'; ", ''),
  );
});
