import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core';
import { afterAll, afterEach, beforeEach, inject } from 'vitest';
import { AUTH_HEADER, getApiToken } from '../security/api-auth.js';
import { createApiAuthHeaderListener } from '../security/api-auth-header.js';
import type { ShellWindow } from '../shell/desktop-shell.js';
import type { HeadlessShell } from '../shell/headless-shell.js';
import { lookLate } from './late-looks.js';
import { getPatienceMs } from './patience.js';

/** On a busy machine a notice would be gone again before a test looks for it. */
const KEEP_NOTICES = 'window.shortestMessageMs = 3_600_000';

/** `SLOW=6` lets pages compute as on a machine that is so many times slower, and hear from the server as much later. */
const SLOWNESS = Number(process.env.SLOW ?? 1);
const DELAY_ANSWERS = `{
  const { fetch } = window;
  window.fetch = async (...request) => {
    const answer = await fetch(...request);
    await new Promise((resolve) => setTimeout(resolve, Math.random() * ${SLOWNESS * 100}));
    return answer;
  };
}`;

let browser: Promise<Browser> | null = null;
let openedByTest: BrowserContext[] = [];

// A page's waits take the limit that it was last told, and must end before the test does.
setInterval(async () => (await browser)?.contexts().forEach(limitWaits), 1000).unref();

function limitWaits(context: BrowserContext): void {
  context.setDefaultTimeout(getPatienceMs());
}

/**
 * A page with cookies and storage of its own. It closes with the test that opened it; one that was opened before the
 * tests serves them all.
 */
export async function openPage(): Promise<Page> {
  browser ??= chromium.connect(inject('browserAddress'));
  const context = await (await browser).newContext({ viewport: { width: 1400, height: 900 } });
  limitWaits(context);
  openedByTest.push(context);
  const page = await context.newPage();
  if (SLOWNESS > 1) await slowDown(page);
  lookLate(page);
  return page;
}

async function slowDown(page: Page): Promise<void> {
  await page.addInitScript(DELAY_ANSWERS);
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: SLOWNESS });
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
  const page = await openPage();
  await page.addInitScript(KEEP_NOTICES);
  await page.goto(await shell.user.addressOf(window));
  return page;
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

beforeEach(async () => {
  openedByTest = [];
  // The test before this one may have left them little time.
  (await browser)?.contexts().forEach(limitWaits);
});
afterEach(async ({ task }) => {
  const shown = task.result?.state === 'fail' && (await readPages());
  await Promise.all(openedByTest.map(close));
  // Told with the failure itself, where one looks for its reason.
  if (shown) throw new Error(`Its pages showed then:\n${shown}`);
});
afterAll(async () => {
  const opened = await browser;
  await Promise.all((opened?.contexts() ?? []).map(close));
  await opened?.close();
});

/** What a test has waited for in vain says little without what was there in its place. */
async function readPages(): Promise<string> {
  const pages = (await browser)?.contexts().flatMap((context) => context.pages()) ?? [];
  const texts = pages.map(async (page) => {
    const shown = await page.ariaSnapshot({ timeout: 5000 }).catch(String);
    return `${page.url()}\n${shown}`;
  });
  return (await Promise.all(texts)).join('\n\n');
}

async function close(context: BrowserContext): Promise<void> {
  // What a page still asks for is of no interest any more.
  await Promise.all(context.pages().map((page) => page.unrouteAll({ behavior: 'ignoreErrors' })));
  await context.close();
}
