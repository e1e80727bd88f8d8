/*
 * Runs the desktop's windows against real browsers, with an Express page behind the session's
 * front door. The tests share one session, app life, user data folder and page server, while each
 * makes its own set of windows. In the first three tests windows appear in a tab: the address is
 * read from what was written to `console.error`, a tab opens it, and closing a connected window
 * leaves that tab to the next one. The last test starts a browser for the window and ends by
 * quitting the shared life. Counters such as `onLastWords` also outlive a test, so the order of
 * the tests matters.
 */
import { execFileSync } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Duplex } from 'node:stream';
import { setTimeout as delay } from 'node:timers/promises';
import express from 'express';
import { afterAll, expect, test, vi } from 'vitest';
import { holdAvailablePort } from '../lifecycle/find-available-port.js';
import { openPage } from '../testing/browser.js';
import { createAppLife } from './app-life.js';
import { findBrowser } from './browser/find-browser.js';
import { createDesktopWindows } from './desktop-windows.js';
import { createMenus } from './menu/menus.js';
import { createWebSession } from './session/web-session.js';

const userDataDir = await mkdtemp(join(tmpdir(), 'kestrelbay-windows-'));
const onStaleAddress = vi.fn();
const menus = createMenus({ runRole: () => {} });
const session = createWebSession({ menus, isApplicationWindow: true, onStaleAddress });
/**
 * Stands in for ending the process, so that quitting in the last test leaves the test run alive
 * and the exit code can be read.
 */
const endProcess = vi.fn();
const life = createAppLife({ endProcess, relaunch: () => {} });
const common = { userDataDir, session, life };

const app = express();
// Express runs handlers in the order in which they were added, so the front door has to come
// before the routes to see their requests first.
app.use(session.frontDoor);
app.get('/', (_req, res) => {
  // A paste event fires before the field has changed, so the page reads `note.value` only after a
  // timeout. The closing event carries a `waitFor`, which gets the request to `/last-words` as
  // work that must end first.
  res.send(`<!doctype html><title>Application</title><p>My secret</p><input id="note" value="Bread"><script src="/shell/bridge.js"></script>
    <script>
      addEventListener('kestrelbay:closing', ({ detail }) => detail.waitFor(fetch('/last-words')));
      desktop.onClose(() => window.close());
      desktop.ready();
      note.focus();
      note.addEventListener('paste', () => setTimeout(() => desktop.pasted(note.value)));
    </script>`);
});
const onLastWords = vi.fn();
app.get('/last-words', (_req, res) => {
  onLastWords();
  res.end();
});
const server = createServer(app);
session.connectPages(server);
/**
 * Upgraded sockets, kept so that a test can cut them. A test empties the list with `splice(0)`,
 * after which its length counts the new connections alone.
 */
const connections: Duplex[] = [];
server.on('upgrade', (_request, socket) => void connections.push(socket));
// Port 0 lets the system choose a free one. It is known only once the server listens, so
// `address()` is read after this.
await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
const url = `http://localhost:${(server.address() as AddressInfo).port}/`;

afterAll(async () => {
  server.closeAllConnections();
  server.close();
  // A browser that is just ending may still write to its profile in here, so the removal is tried
  // again when the folder is busy or not empty.
  await rm(userDataDir, { recursive: true, maxRetries: 5 });
});

test("without a browser of its own, one tab of the user's follows the application from window to window", async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const windows = createDesktopWindows({ ...common, browserPath: null, browserFlags: [] });
  const first = windows.createWindow({ title: 'First', width: 500, height: 600, page: {} });
  await first.page.loadNotice({ title: 'Choose <b>first</b>', message: 'Then go on.' });
  // The announcement is a sentence that ends with the address, so the pattern takes everything
  // from `http:` up to the next space.
  const address = /http:\S+/.exec(log.mock.lastCall?.[0])![0];
  const tab = await openPage();
  // The absolute path replaces that of the announced address and keeps its host and port, which
  // gives an address that was never issued.
  const staleAddress = new URL('/shell/open/used', address).href;
  // `setContent` waits until the image has loaded or failed, so the request is over when the next
  // line checks that it was not reported. Only going there as a page counts.
  await tab.setContent(`<img src="${staleAddress}">`);
  expect(onStaleAddress).not.toHaveBeenCalled();
  await tab.goto(staleAddress);
  expect(onStaleAddress).toHaveBeenCalledTimes(1);
  await tab.goto(address);
  // The tags are part of the expected text: had the title been taken as markup, this would read
  // "Choose first".
  await expect.poll(() => tab.textContent('h1')).toBe('Choose <b>first</b>');

  // A closing window leaves its tab behind only while its channel is connected, so the test waits
  // for that before `first.close()`.
  await vi.waitFor(() => expect(windows.channelOf(first)).not.toBeNull());
  const second = windows.createWindow({ title: 'Second', width: 900, height: 600, page: {} });
  // Closing comes before the second window loads its page. The announcement then finds the tab
  // that was left and sends it on, and the log stays at one call.
  first.close();
  await second.page.load(url);
  await tab.waitForURL(url);
  expect(log).toHaveBeenCalledTimes(1);
  await vi.waitFor(() => expect(windows.channelOf(second)).not.toBeNull());
  log.mockRestore();

  const question = { kind: 'message', title: 'Printed', message: 'In the tray', isError: false } as const;
  const answer = windows.channelOf(second)!.ask(question);
  await tab.getByRole('dialog', { name: 'Printed' }).waitFor();
  // Cuts the connection while the question is open. The page must connect again by itself, and the
  // click on OK must still settle the promise from before the cut.
  for (const connection of connections.splice(0)) connection.destroy();
  await vi.waitUntil(() => connections.length === 1);
  await tab.getByRole('button', { name: 'OK' }).click();
  expect(await answer).toBe(true);
  await expect.poll(() => tab.getByRole('dialog').count()).toBe(0);

  // The first tab holds nothing that takes long, the other one does.
  const other = await tab.context().newPage();
  // Holds this tab's last request back by half a second. Had `finishWork` waited for the quicker
  // tab alone, one call would be counted below instead of two.
  await other.route('**/last-words', async (route) => {
    await delay(500);
    await route.continue();
  });
  await other.goto(url);
  await vi.waitUntil(() => connections.length === 2);
  await windows.finishWork();
  expect(onLastWords).toHaveBeenCalledTimes(2);
  // The last test expects exactly one call on this shared counter, so the two from here must not
  // remain.
  onLastWords.mockClear();

  // One answer is enough.
  void windows.channelOf(second)!.ask(question);
  await other.getByRole('dialog', { name: 'Printed' }).waitFor();
  await tab.getByRole('button', { name: 'OK' }).click();
  await expect.poll(() => other.getByRole('dialog').count()).toBe(0);
  await other.close();

  // With its channel still connected, the closing window leaves its tab, without which
  // `sayGoodbye` would return at once.
  second.close();

  // Who is writing has not seen it yet.
  await tab.bringToFront();
  await tab.locator('#note').focus();
  // Ten times ten characters, 20 ms apart, take about two seconds, and it is not awaited, so the
  // notice appears in the middle. Three in ten keys are spaces, which would press OK if the button
  // took the focus right away.
  const writing = tab.keyboard.type('and so on '.repeat(10), { delay: 20 });
  windows.sayGoodbye();
  const notice = tab.getByRole('dialog', { name: 'Kestrelbay has closed' });
  await notice.waitFor();
  await writing;
  expect(await notice.isVisible()).toBe(true);
  // Once the typing has stopped, OK gets the focus, and from then on a space does press it.
  await tab.getByRole('button', { name: 'OK' }).and(tab.locator(':focus')).waitFor();
  await tab.keyboard.press('Space');
  await notice.waitFor({ state: 'detached' });
});

test('a tab finds the next run of the application by itself', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const begin = (title: string) => {
    const windows = createDesktopWindows({ ...common, browserPath: null, browserFlags: [] });
    return { windows, window: windows.createWindow({ title, width: 500, height: 600, page: {} }) };
  };
  // A server of its own, since this test shuts it down while the shared one must go on for the
  // tests that follow.
  const firstServer = createServer(app);
  session.connectPages(firstServer);
  firstServer.on('upgrade', (_request, socket) => void connections.push(socket));
  await new Promise<void>((resolve) => firstServer.listen(0, '127.0.0.1', resolve));
  const { windows, window } = begin('First run');
  const { port } = firstServer.address() as AddressInfo;
  await window.page.load(`http://localhost:${port}/`);
  const tab = await openPage();
  await tab.goto(/http:\S+/.exec(log.mock.lastCall?.[0])![0]);
  await vi.waitFor(() => expect(windows.channelOf(window)).not.toBeNull());
  window.close();
  windows.sayGoodbye({ startsAnew: true });
  await tab.getByRole('dialog', { name: 'Kestrelbay starts anew' }).waitFor();
  // Somebody else may choose their profile now, in another tab.
  await expect.poll(() => tab.getByText('My secret').isVisible()).toBe(false);
  firstServer.close();
  firstServer.closeAllConnections();
  // `closeAllConnections` leaves out sockets that were upgraded, so these are ended one by one.
  for (const connection of connections.splice(0)) connection.destroy();

  // The next run keeps the port for its own server, long before there is one.
  const held = await holdAvailablePort(port, 1);
  // A new set of windows knows nothing of the tab that was left. The two runs have only the user
  // data folder in common to find each other, and the test never sends the tab to the new address.
  const next = begin('Next run');
  await next.window.page.loadNotice({ title: 'Choose a profile', message: '' });
  await tab.getByRole('heading', { name: 'Choose a profile' }).waitFor();
  held.release();
  next.window.close();
  log.mockRestore();
});

test("where the browser does not start, the user's own shows the page, as one of its tabs", async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Node itself is given as the browser: it can be started, but opens no window.
  const windows = createDesktopWindows({ ...common, browserPath: process.execPath, browserFlags: [] });
  // Made before `first` finds out that the browser fails, so this window, too, was set up for a
  // browser and has to change over to the tab later.
  const next = windows.createWindow({ title: 'Next', width: 900, height: 600, show: false, page: {} });
  const first = windows.createWindow({ title: 'First', width: 500, height: 600, page: {} });
  await first.page.loadNotice({ title: 'Choose a profile', message: '' });
  const tab = await openPage();
  await tab.goto(/http:\S+/.exec(log.mock.lastCall?.[0])![0]);
  await vi.waitFor(() => expect(windows.channelOf(first)).not.toBeNull());
  first.close();
  await next.page.load(url);
  next.show();
  // In the check below, `dispatchEvent` would give false if a listener had prevented the event.
  await tab.waitForURL(url);
  // An own window would hold the closing back until the application agrees.
  expect(
    await tab.evaluate(() => window.dispatchEvent(new Event('beforeunload', { cancelable: true }))),
  ).toBe(true);
  next.close();
  log.mockRestore();
});

test('a browser draws the window, asks before it closes, and lets the page save first', async () => {
  const windows = createDesktopWindows({
    ...common,
    browserPath: findBrowser(),
    // No screen is needed, and the page may play the user who closes the window.
    browserFlags: ['--headless=new', '--blink-settings=allowScriptsToCloseWindows=true'],
  });
  const ready = vi.fn();
  session.calls.handle('ready', ready);
  const pasted = vi.fn();
  session.calls.handle('pasted', (_event, text) => pasted(text));
  const bridge = {
    name: 'desktop',
    members: { ready: { request: 'ready' }, pasted: { request: 'pasted' }, onClose: { events: 'close' } },
  };
  const window = windows.createWindow({
    title: 'Main',
    width: 900,
    height: 600,
    show: false,
    page: { bridge },
  });
  // Registered before the page loads, so that the event cannot be missed.
  window.on('ready-to-show', () => window.show());
  await window.page.load(url);
  await vi.waitFor(() => expect(ready).toHaveBeenCalledTimes(1));

  // As "Edit" in the menu does.
  for (const command of ['selectAll', 'cut', 'paste', 'paste'] as const) window.page.edit(command);
  // Cutting empties the field, the first paste gives "Bread" and the second "BreadBread". Only the
  // last report counts, as each paste sends one.
  await vi.waitFor(() => expect(pasted).toHaveBeenLastCalledWith('BreadBread'));

  // The system ends a page when memory is short.
  execFileSync('pkill', ['-KILL', '-f', `type=renderer.*${userDataDir}`]);
  await vi.waitFor(() => expect(ready).toHaveBeenCalledTimes(2));

  const png = Buffer.from(await window.page.capture());
  expect(png.subarray(1, 4).toString()).toBe('PNG');
  // A PNG has its width at byte 16, after the signature of 8 bytes and the length and type of the
  // first chunk.
  expect(png.readUInt32BE(16)).toBeGreaterThan(600);

  const onWindowRequested = vi.fn(() => ({ action: 'deny' }) as const);
  window.page.setWindowOpenHandler(onWindowRequested);
  window.page.openDeveloperTools();
  // Long enough for them to open, and for the shell to take them for a page's own window.
  await delay(2000);
  expect(onWindowRequested).not.toHaveBeenCalled();

  await windows.finishWork();
  expect(onLastWords).toHaveBeenCalledTimes(1);

  const onClose = vi.fn((event) => event.preventDefault());
  window.on('close', onClose);
  // The page answers this by closing itself, as a user would. The listener prevents it, so the
  // window must still be there.
  window.page.send('close');
  await vi.waitFor(() => expect(onClose).toHaveBeenCalled());
  expect(window.isDestroyed()).toBe(false);

  onClose.mockImplementation(() => {});
  life.quit();
  // The window is gone as soon as `quit` returns, whereas the end of the process is waited for.
  expect(window.isDestroyed()).toBe(true);
  // The browser has ended before the process may.
  await vi.waitFor(() => expect(endProcess).toHaveBeenCalledWith(0));
});
