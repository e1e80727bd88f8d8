import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll } from 'vitest';
import { AUTH_HEADER, getApiToken } from '../security/api-auth.js';
import { createApiAuthHeaderListener } from '../security/api-auth-header.js';
import { findBrowser } from '../shell/browser/find-browser.js';
import type { ShellWindow } from '../shell/desktop-shell.js';
import type { HeadlessShell } from '../shell/headless-shell.js';

let browser: Promise<Browser> | null = null;

/** A page in a browser of its own cookies and storage. The browser ends with the test file. */
export async function openPage(): Promise<Page> {
  browser ??= launch();
  const context = await (await browser).newContext({ viewport: { width: 1400, height: 900 } });
  return context.newPage();
}

/** Shows a window of the headless shell in a real browser. The window must have loaded something. */
export async function openWindow(shell: HeadlessShell, window: ShellWindow): Promise<Page> {
  const page = await openPage();
  await page.goto(await shell.user.addressOf(window));
  return page;
}

/**
 * Signs in to a server that has the shell's `frontDoor` in front, and opens its interface: in the application's main
 * window when there is one, else in a window that has the API token but no desktop bridge.
 */
export async function openInterface({ shell, url }: { shell: HeadlessShell; url: string }): Promise<Page> {
  const [mainWindow] = shell.windows();
  const window = mainWindow ?? createPlainWindow(shell, url);
  if (!window.page.mainFrame) await window.page.load(interfaceUrl(url));
  return openWindow(shell, window);
}

function createPlainWindow(shell: HeadlessShell, url: string): ShellWindow {
  const window = shell.createWindow({ title: 'Kestrelbay', width: 1400, height: 900, page: {} });
  shell.webSession.onBeforeSendHeaders(
    { hosts: ['localhost'] },
    createApiAuthHeaderListener({
      getTrustedWindow: () => window,
      getApiOrigin: () => new URL(interfaceUrl(url)).origin,
      getApiToken,
      authHeader: AUTH_HEADER,
    }),
  );
  return window;
}

/** The interface is known by name, as the server's policies demand. */
function interfaceUrl(url: string): string {
  return `http://localhost:${new URL(url).port}/`;
}

async function launch(): Promise<Browser> {
  const executablePath = findBrowser();
  if (!executablePath) throw new Error('Browser tests need an installed Chromium, Chrome or Edge');
  return chromium.launch({ executablePath });
}

afterAll(async () => {
  const launched = await browser;
  browser = null;
  await launched?.close();
});
