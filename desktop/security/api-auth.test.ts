/*
 * Puts the middleware in front of a handler that answers everything, sends requests over a real
 * connection and judges by the status: 200 passed, 401 lacked the token, 403 wanted an API answer
 * as part of a page. Most tests share the `packaged` gate; those about development or the log
 * start their own. The same token fits each gate, because `getApiToken` keeps one for the whole
 * process.
 */
import { request } from 'node:http';
import type { AddressInfo } from 'node:net';
import express from 'express';
import { afterAll, expect, test } from 'vitest';
import { createAuthMiddleware, getApiToken } from './api-auth.js';

const token = getApiToken();
/**
 * Changes the last digit and keeps the length, so this token gets past the length check and fails
 * in the comparison of the bytes.
 */
const wrongToken = token.slice(0, -1) + (token.endsWith('0') ? '1' : '0');
const INTERFACE_ORIGIN = 'http://localhost:5173';

async function startGate({ isDev = false } = {}) {
  let logged = 0;
  const app = express();
  app.use(createAuthMiddleware({ isDev, devOrigins: [INTERFACE_ORIGIN], debugLog: () => (logged += 1) }));
  // Answers any path, so a 200 means that the middleware let the request through, not that such a
  // route exists.
  app.use((_req, res) => void res.send('passed'));
  const server = app.listen(0, '127.0.0.1');
  await new Promise((resolve) => server.once('listening', resolve));
  afterAll(() => server.close());
  const { port } = server.address() as AddressInfo;

  /** Sends the path as it is written; a tidier client would change some of them on the way. */
  function send(method: string, path: string, headers: Record<string, string> = {}): Promise<number> {
    return new Promise((resolve, reject) => {
      request({ host: '127.0.0.1', port, method, path, headers, agent: false }, (response) => {
        // The body is thrown away unread; without this the response would never end and would hold
        // its connection.
        response.resume();
        resolve(response.statusCode ?? 0);
      })
        .on('error', reject)
        .end();
    });
  }
  return { send, countLogged: () => logged };
}

const packaged = await startGate();

// The first three paths lie outside `/api/`; the others are exempt. `/API/HEALTH?now` shows that
// neither case nor query matters for the health check.
test.each([
  ['GET', '/'],
  ['GET', '/assets/index.js'],
  ['GET', `/preview/${token}`],
  ['GET', '/api/health'],
  ['GET', '/API/HEALTH?now'],
  ['GET', '/api/scheduled-tasks/t1/output'],
  ['GET', '/api/scheduled-tasks/t1/output/report.html'],
  ['GET', '/api/imports/twitter/oauth/callback?code=c&state=s'],
])('%s %s is open', async (method, path) => {
  expect(await packaged.send(method, path)).toBe(200);
});

// Other spellings count as the API too: `/%61pi` decodes to `/api`, doubled slashes become one,
// and the bare `/api` gets a slash before it is compared with `/api/`. HEAD is refused where GET
// is open, as the exemption for published output holds for GET alone.
test.each([
  ['GET', '/api/settings/keys'],
  ['GET', '/Api/Settings/Keys'],
  ['GET', '/%61pi/settings/keys'],
  ['GET', '//api/settings/keys'],
  ['GET', 'http://localhost/api/settings/keys'],
  ['GET', '/api'],
  ['GET', '/api/health/../settings'],
  ['POST', '/api/scheduled-tasks/t1/output'],
  ['HEAD', '/api/scheduled-tasks/t1/output'],
  ['GET', '/api/scheduled-tasks/t1/outputs'],
  ['GET', '/api/scheduled-tasks'],
  ['POST', '/api/imports/twitter/oauth/callback'],
  ['GET', '/api/imports/twitter/oauth/callback/status'],
])('%s %s needs the token', async (method, path) => {
  expect(await packaged.send(method, path)).toBe(401);
  // The token is the one difference from the request before. The header may be written in
  // capitals, since Node lowers the names of incoming headers.
  expect(await packaged.send(method, path, { 'X-Kestrelbay-Auth': token })).toBe(200);
});

test.each(['script', 'style', 'worker', 'object'])(
  'only a published page takes an answer of the API as its %s',
  async (use) => {
    // The token is valid, so the 403 comes from the destination alone, which is judged before the
    // token.
    const headers = { 'sec-fetch-dest': use, 'x-kestrelbay-auth': token };
    expect(await packaged.send('GET', '/api/scheduled-tasks/t1/output/report.js', headers)).toBe(403);
    expect(await packaged.send('GET', '/assets/index.js', headers)).toBe(200);

    // Without a token: published output asked for from another site passes. The last request shows
    // that this covers published paths only, as `/api/files/` stays closed even with the token.
    const fromPublished = { 'sec-fetch-dest': use, 'sec-fetch-site': 'cross-site' };
    expect(await packaged.send('GET', '/api/scheduled-tasks/t1/output/report.js', fromPublished)).toBe(200);
    expect(await packaged.send('GET', '/api/files/report.js', { ...headers, ...fromPublished })).toBe(403);
  },
);

// One token of the right length, one a character too long (65 instead of 64) and an empty one.
// `timingSafeEqual` throws on unequal lengths, so the middleware has to compare these first.
test.each([wrongToken, `${token}0`, ''])('refuses the token %j', async (candidate) => {
  expect(await packaged.send('GET', '/api/settings', { 'x-kestrelbay-auth': candidate })).toBe(401);
});

test('the development interface passes by its origin, in development only', async () => {
  const development = await startGate({ isDev: true });
  const origin = INTERFACE_ORIGIN;
  expect(await development.send('GET', '/api/settings', { origin })).toBe(200);
  // Origins are compared as whole strings, so another port is another origin.
  expect(await development.send('GET', '/api/settings', { origin: 'http://localhost:5174' })).toBe(401);
  expect(await packaged.send('GET', '/api/settings', { origin })).toBe(401);
});

test('a storm of refused requests does not fill the log', async () => {
  // A gate of its own, because `packaged` has already counted refusals from other tests.
  const gate = await startGate();
  // One request more than the limit of 20: the last is refused like the others but no longer
  // logged.
  for (let count = 0; count < 21; count += 1) await gate.send('GET', '/api/settings');
  expect(gate.countLogged()).toBe(20);
});
