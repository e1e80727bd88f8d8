/*
 * Runs a headless shell behind a real express server and drives it with a real browser, to show
 * which requests count as the window's own. Each test starts with a new shell and server. The
 * `/api` handler writes down the token that a request carries, and a hook adds that token for the
 * window's top frame, so `apiCalls` tells who was recognized. Further servers on other ports play
 * strangers that share the browser and its cookies.
 */
import { createServer, type IncomingHttpHeaders, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { fileURLToPath } from 'node:url';
import express from 'express';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { PAGE_KEY } from '#shared/application/page-key.js';
import { openPage, openWindow } from '../../testing/browser.js';
import { createHeadlessShell, type HeadlessShell } from '../headless-shell.js';

/**
 * Without `allow-same-origin`, the sandboxed frame has an origin of its own, so its fetch comes
 * from a stranger although it goes to the application's address.
 */
const PAGE = `<!doctype html><title>Application</title><script src="/shell/bridge.js"></script>
  <a id="outside" href="https://example.org/" target="_blank">Outside</a>
  <iframe sandbox="allow-scripts" srcdoc="<script>fetch('SELF/api/from-frame')</script>"></iframe>`;

const JSON_TYPE = { 'content-type': 'application/json' };

let shell: HeadlessShell;
let origin: string;
/** The API calls that arrived, and the token that each one carried. */
let apiCalls: Record<string, string | undefined>;

beforeEach(async () => {
  shell = createHeadlessShell();
  apiCalls = {};
  const app = express();
  app.use(shell.frontDoor);
  // `origin` is read when a request comes, since it is known only after `serve` below has
  // finished.
  app.get('/', (_req, res) => res.send(PAGE.replace('SELF', origin)));
  // Stands before the recorder, so that opening the report leaves no entry, but the fetch inside
  // it does.
  app.get('/api/report.html', (_req, res) => res.send("<script>fetch('/api/from-report')</script>"));
  // Below a mounted path, `req.path` lacks the prefix: '/api/from-page' is recorded as
  // '/from-page'. A call without a token still leaves a key, with the value undefined.
  app.use('/api', (req, res) => {
    apiCalls[req.path] = req.get('x-token');
    res.json({});
  });
  origin = await serve(app);
});

async function serve(app: express.Express): Promise<string> {
  const server = createServer(app);
  shell.connectPages(server);
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  afterAll(() => {
    // `close` alone would wait for connections that are still in use.
    server.closeAllConnections();
    server.close();
  });
  // All servers here share the name `localhost`, and cookies do not distinguish ports. The tests
  // with strangers depend on that.
  return `http://localhost:${(server.address() as AddressInfo).port}`;
}

/**
 * Returns both ends of one window: `window` as the main process sees it, `page` as the browser
 * does.
 */
async function openApplication() {
  const window = shell.createWindow({
    title: 'Application',
    width: 800,
    height: 600,
    page: {
      bridge: {
        name: 'desktop',
        members: {
          greet: { request: 'greet' },
          onNews: { events: ['news', 'more-news'] },
          platform: { value: 'here' },
        },
      },
    },
  });
  await window.page.load(`${origin}/`);
  shell.webSession.onBeforeSendHeaders({ hosts: ['localhost'] }, ({ frame, requestHeaders }, callback) => {
    // Without the null check, a request that belongs to no frame could match a window that has no
    // main frame.
    const isTopFrame = frame !== null && frame === window.page.mainFrame;
    // The empty answer leaves the request's headers as they are.
    callback(isTopFrame ? { requestHeaders: { ...requestHeaders, 'x-token': 'secret' } } : {});
  });
  return { window, page: await openWindow(shell, window) };
}

test("a window's page reaches the main process, also after a reload", async () => {
  shell.calls.handle('greet', ({ sender, senderFrame }, name) => {
    if (name === 'nobody') throw new Error('Who?');
    return { hello: name, isWindow: sender === window.page && senderFrame === window.page.mainFrame };
  });
  const { window, page } = await openApplication();
  const firstFrame = window.page.mainFrame;
  await page.reload();
  // A reload brings a new frame object, so code that compares frames has to read `mainFrame` anew
  // each time.
  expect(window.page.mainFrame).not.toBe(firstFrame);
  expect(firstFrame?.detached).toBe(true);

  await expect.poll(() => page.evaluate("desktop.greet('Ada')")).toEqual({ hello: 'Ada', isWindow: true });
  // The route sends the handler's failure as text, and the bridge turns it into a rejected
  // promise.
  await expect
    .poll(() => page.evaluate("desktop.greet('nobody').catch((error) => error.message)"))
    .toBe('Who?');
  await expect.poll(() => page.evaluate('desktop.platform')).toBe('here');

  // Not awaited yet, because it settles only when the news below is sent.
  const news = page.evaluate('new Promise((resolve) => desktop.onNews((...all) => resolve(all)))');
  // Runs after the subscription above.
  await page.evaluate('null');
  window.page.send('more-news', { count: 2 });
  // One subscription covers two events, so the listener gets the event's name before its
  // arguments.
  expect(await news).toEqual(['more-news', { count: 2 }]);
});

test('only the top frame of the window gets what the hooks add', async () => {
  const { page } = await openApplication();
  await page.evaluate('fetch("/api/from-page")');
  // This frame has the application's own origin, yet it is not the top one and must go without the
  // token.
  await page.evaluate(
    "document.body.append(Object.assign(document.createElement('iframe'), { src: '/api/framed' }))",
  );
  // Both frames load on their own time, and the strict comparison at the end needs their entries.
  await expect.poll(() => apiCalls).toHaveProperty('/framed');
  await expect.poll(() => apiCalls).toHaveProperty('/from-frame');
  // The same browser holds the window's cookie, and sends it to every port of this machine.
  const stranger = await serve(express().get('/', (_req, res) => res.send('<title>Stranger</title>')));
  const other = await page.context().newPage();
  await other.goto(stranger);
  // `no-cors` sends the request without asking the server first. The page cannot read the answer,
  // so the test looks at what arrived instead.
  const ask = (path: string) =>
    other.evaluate(
      ([url]) =>
        fetch(url!, { method: 'POST', mode: 'no-cors', credentials: 'include', body: '{}' }).then(() => {}),
      [origin + path],
    );
  let wasCalled = false;
  shell.calls.handle('greet', () => {
    wasCalled = true;
  });
  await ask('/api/from-stranger');
  await ask('/shell/call');
  // Content that a model may have written, served from the application's own address.
  await other.evaluate(`location.href = '${origin}/api/report.html'`);
  await other.waitForURL('**/report.html');
  await expect.poll(() => apiCalls).toHaveProperty('/from-report');
  // Back on the stranger's origin, so that the frame set next is embedded by a foreign page.
  await other.goto(`${stranger}/`);
  await other.setContent(`<iframe src="${origin}/"></iframe>`);
  // `frames()[0]` is the page itself, and the embedded one follows.
  await expect.poll(() => other.frames()[1]?.content()).toContain('does not open inside other pages');

  // Strict equality tells an undefined value from a missing key, so this also proves that each
  // call arrived and that no other did.
  expect(apiCalls).toStrictEqual({
    '/from-page': 'secret',
    '/framed': undefined,
    '/from-frame': undefined,
    '/from-stranger': undefined,
    '/from-report': undefined,
  });
  // `/shell/call` lies outside `/api` and leaves no entry there, hence the separate flag.
  expect(wasCalled).toBe(false);
});

test('another server on this machine receives the cookie of the window, and gains nothing by it', async () => {
  shell.calls.handle('greet', () => 'Hello');
  const { page } = await openApplication();
  let received: IncomingHttpHeaders = {};
  const stranger = await serve(
    express().get('/', (req, res) => {
      // Keeps what the browser sends to a foreign port, to be replayed by `claim`.
      received = req.headers;
      res.send('<title>Stranger</title>');
    }),
  );
  const visit = await page.context().newPage();
  await visit.goto(stranger);
  expect(received.cookie).toMatch(/^kestrelbay-window-\d+=./);

  /** No browser stands between the stranger and the application, so it can claim anything. */
  const claim = (method: string, path: string, more = {}) =>
    new Promise<number>((resolve, reject) => {
      // Later entries win, so the invented host and fetch site replace what the browser really
      // sent.
      const headers = { ...received, ...more, host: new URL(origin).host, 'sec-fetch-site': 'same-origin' };
      const body = JSON.stringify({ channel: 'greet', args: [] });
      request(origin + path, { method, headers: { ...headers, 'sec-fetch-dest': 'empty', ...JSON_TYPE } })
        .on('response', (response) => resolve(response.destroy().statusCode!))
        .on('error', reject)
        .end(method === 'POST' ? body : undefined);
    });
  await claim('GET', '/api/with-cookie');
  // A key in the header is read before one in the address, so it is the guess that gets compared.
  await claim('GET', `/api/with-guess?${PAGE_KEY}=`, { [PAGE_KEY]: 'guess' });
  expect(await claim('POST', '/shell/call')).toBe(403);

  // What it lacks is the key that the page holds: with that, the same claims are believed.
  const key = await page.evaluate<string>(`localStorage.getItem('${PAGE_KEY}')`);
  // The key counts in the address as well as in the header, which the next call uses. It is
  // base64url text and needs no escaping in a query.
  await claim('GET', `/api/with-key?${PAGE_KEY}=${key}`);
  // Status 200 shows that the call was let through. A handler that throws would give 200 as well,
  // with an `error` in the body.
  expect(await claim('POST', '/shell/call', { [PAGE_KEY]: key })).toBe(200);
  // Not a strict comparison, because the call of the page's sandboxed frame may have arrived, too.
  expect(apiCalls).toMatchObject({
    '/with-cookie': undefined,
    '/with-guess': undefined,
    '/with-key': 'secret',
  });
});

test('only the page itself may hear what happens', async () => {
  const { page } = await openApplication();
  const key = await page.evaluate<string>(`localStorage.getItem('${PAGE_KEY}')`);
  const [cookie] = await page.context().cookies();
  // The defaults are the page's real claims, and each call below changes one of them, so a refusal
  // can be traced to that one.
  const listen = (claims: { key?: string; from?: string; cookie?: string }) =>
    new Promise<string>((resolve) => {
      const { from = origin } = claims;
      // `??` keeps an empty string, so `cookie: ''` does mean no cookie.
      const headers = { cookie: claims.cookie ?? `${cookie!.name}=${cookie!.value}` };
      // A browser's `WebSocket` cannot set headers of its own, so the key travels as the second
      // protocol name, where `isFromPage` looks for it.
      const protocols = [PAGE_KEY, claims.key ?? key];
      const socket = new WebSocket(`${origin}/shell/events`, protocols, { origin: from, headers });
      socket.on('open', () => resolve('heard'));
      // Resolves instead of rejecting, so that refusals can be compared as text.
      socket.on('error', ({ message }) => resolve(message));
      afterAll(() => socket.terminate());
    });
  const refusal = 'Unexpected server response: 403';
  expect(await listen({})).toBe('heard');
  expect(await listen({ key: 'guess' })).toBe(refusal);
  expect(await listen({ cookie: '' })).toBe(refusal);
  expect(await listen({ from: 'https://example.org' })).toBe(refusal);
  // Both names reach the same server, but they are different origins.
  expect(await listen({ from: origin.replace('localhost', '127.0.0.1') })).toBe(refusal);
});

test('a second tab belongs to the window, too', async () => {
  const { page } = await openApplication();
  const tab = await page.context().newPage();
  // The plain address, without a ticket: the cookie is shared by all tabs of the browser context.
  await tab.goto(`${origin}/`);
  for (const each of [page, tab]) {
    await each.evaluate('fetch("/api/from-page")');
    expect(apiCalls['/from-page']).toBe('secret');
    // Otherwise the second round could pass on the entry of the first.
    delete apiCalls['/from-page'];
  }
});

test('an address opens a window once, and scripts and other sites cannot use its cookie', async () => {
  const { window, page } = await openApplication();
  expect(await page.context().cookies()).toMatchObject([{ httpOnly: true, sameSite: 'Strict' }]);
  const address = await shell.user.addressOf(window);
  // `goto` returns the last response of a chain of redirects, so 200 belongs to the application's
  // page and not to the ticket's address.
  expect((await (await openPage()).goto(address))?.status()).toBe(200);
  // `redeem` has deleted the ticket, and an unknown one is answered with 410.
  expect((await (await openPage()).goto(address))?.status()).toBe(410);
});

test('the page stays where the application wants it, and links lead outside', async () => {
  const { window, page } = await openApplication();
  const opened: string[] = [];
  const refused: string[] = [];
  window.page.on('will-navigate', (event, url) => {
    refused.push(url);
    event.preventDefault();
  });
  window.page.setWindowOpenHandler(({ url }) => {
    opened.push(url);
    return { action: 'deny' };
  });
  await page.click('#outside');
  await page.evaluate("window.open('/api/elsewhere')");
  await page.evaluate("location.href = '/api/elsewhere'");
  // The link and `window.open` end in the same handler, and the relative address arrives there in
  // full.
  await expect.poll(() => opened).toEqual(['https://example.org/', `${origin}/api/elsewhere`]);
  await expect.poll(() => refused).toEqual([`${origin}/api/elsewhere`]);
  await expect.poll(() => page.title()).toBe('Application');
  // The refused navigation must not have reached the server, either.
  expect(apiCalls).not.toHaveProperty('/elsewhere');
});

test('what a task has published opens in a tab beside the page, without its rights', async () => {
  const { window, page } = await openApplication();
  window.page.on('will-navigate', (event) => event.preventDefault());
  const tab = await page.context().newPage();
  const path = '/scheduled-tasks/weather/output/latest';
  expect((await tab.goto(`${origin}/api${path}`))?.status()).toBe(200);
  // `toEqual` ignores keys whose value is undefined, so a call from the page's sandboxed frame
  // does not disturb it, while a token under any path would fail.
  expect(apiCalls).toEqual({ [path]: undefined });
});

test('a page that ships with the application is known by its file', async () => {
  const window = shell.createWindow({ title: 'Notice', width: 400, height: 300, page: {} });
  await window.page.loadFile(fileURLToPath(new URL('fixtures/page.html', import.meta.url)));
  const page = await openWindow(shell, window);
  await expect.poll(() => page.textContent('h1')).toBe('A page of its own');
  // The browser got the page over HTTP, but the page server reports the file's address as the one
  // that was opened.
  expect(window.page.mainFrame?.url).toBe(new URL('fixtures/page.html', import.meta.url).href);
  const address = page.url();
  // Knowing the address is not enough without the window's cookie.
  expect((await (await openPage()).goto(address))?.status()).toBe(403);
});

test('Escape closes a menu that the mouse has opened', async () => {
  // Set before the page loads, because the bridge script carries the menu as it is when the script
  // is requested.
  shell.setApplicationMenu([{ label: 'File', submenu: [{ label: 'Quit', role: 'quit' }] }]);
  const { page } = await openApplication();
  await page.getByRole('menuitem', { name: 'File' }).click();
  // Without this wait, the count of zero could be met before the menu has opened at all.
  await page.getByRole('menu').waitFor();
  await page.keyboard.press('Escape');
  await expect.poll(() => page.getByRole('menu').count()).toBe(0);
});
