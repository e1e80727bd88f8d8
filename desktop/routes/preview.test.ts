/*
 * Checks how documents are staged, delivered once and forgotten. Apart from the last test, which
 * fills a small registry directly, the tests share one server and one registry, whose clock is the
 * variable `nowMs`. Time stands still until a test moves it, and since it is never set back, later
 * tests start from the moved time.
 */
import { expect, test } from 'vitest';
import { createPreviewRegistry } from '../security/preview-registry.js';
import { startTestServer } from '../server/test-server.js';
import { createPreviewRoutes } from './preview.js';

let nowMs = 0;
const registry = createPreviewRegistry({ now: () => nowMs });
/**
 * Mounted at the root because the router spells out `/api` itself and delivers documents outside
 * it.
 */
const api = await startTestServer(createPreviewRoutes({ debugLog: () => {} }, registry), { mountAt: '/' });
const ownOrigin = api.url;

const stage = (html: unknown, assetOrigin?: unknown) => api.post('/api/preview/stage', { html, assetOrigin });

test('shows a staged document once, under a policy of its own', async () => {
  const { body } = await stage('<h1>Piece</h1>');
  expect(body).toMatchObject({ url: `/preview/${body.token}`, expiresInMs: 120_000 });

  // Without the token header, as a frame asks for it.
  const shown = await fetch(api.url + body.url);
  expect(await shown.text()).toBe('<h1>Piece</h1>');
  expect(Object.fromEntries(shown.headers)).toMatchObject({
    'content-type': 'text/html; charset=utf-8',
    'x-content-type-options': 'nosniff',
    'cache-control': 'no-store',
    'referrer-policy': 'no-referrer',
    'content-security-policy':
      "default-src 'none'; script-src 'unsafe-inline'; style-src 'unsafe-inline'; img-src data: blob:; " +
      "font-src data:; media-src data: blob:; connect-src 'none'; webrtc 'block'; form-action 'none'; " +
      "base-uri 'none'; frame-src 'none'; child-src 'none'; object-src 'none'; worker-src 'none'; " +
      "sandbox allow-scripts; frame-ancestors 'self'",
  });
  // The first delivery consumed the document, so the same address finds nothing.
  expect(await api.get(body.url)).toEqual({ status: 404, body: 'Preview expired' });
});

test('a document may load files from our own server, and from no other', async () => {
  // Blanks and capitals are evened out before the comparison, and the policy below carries the
  // lower-case form.
  const { body } = await stage('<p>', ` ${ownOrigin.toUpperCase()} `);
  const policy = (await api.request(body.url)).headers.get('content-security-policy');
  expect(policy).toContain(
    `script-src 'unsafe-inline' ${ownOrigin}; style-src 'unsafe-inline' ${ownOrigin};`,
  );
  // Three parts mean that the origin occurs exactly twice, for scripts and for styles. No other
  // directive may name it.
  expect(policy?.split(ownOrigin)).toHaveLength(3);

  // A slash at the end, another scheme, another port and a value that is no text: the match has to
  // be exact.
  for (const origin of [`${ownOrigin}/`, ownOrigin.replace('http', 'https'), 'http://127.0.0.1:1', 7]) {
    expect(await stage('<p>', origin)).toEqual({
      status: 400,
      body: { error: "assetOrigin must be this app's own origin" },
    });
  }
  expect(await stage('<p>', null)).toMatchObject({ status: 200 });
});

test('an address ends after two minutes', async () => {
  const { body } = await stage('<p>');
  // Lands exactly on the limit, which already counts as expired.
  nowMs += 120_000;
  expect(await api.get(body.url)).toMatchObject({ status: 404 });
  expect(await api.get(`/preview/${body.token.toUpperCase()}`)).toMatchObject({ status: 404 });
});

test.each([undefined, 7, ''])('refuses %j as a document', async (html) => {
  expect(await stage(html)).toMatchObject({ status: 400 });
});

test('measures documents in bytes', async () => {
  // "é" takes two bytes in UTF-8, so 4 Mi letters are 8 MiB, the most that is accepted. A count of
  // letters would let twice as much ASCII through as meant, and the one byte added below would not
  // matter.
  const largest = 'é'.repeat(4 * 1024 * 1024);
  expect(await stage(largest)).toMatchObject({ status: 200 });
  expect(await stage(`${largest}.`)).toEqual({ status: 413, body: { error: 'preview rejected: TOO_LARGE' } });
});

test('staging needs the token', async () => {
  // The request has no body either. Answering 401 and not 400 shows that the token is checked
  // first.
  const response = await fetch(`${api.url}/api/preview/stage`, { method: 'POST' });
  expect(response.status).toBe(401);
});

test('the oldest documents make room for new ones', () => {
  const small = createPreviewRegistry({ maxEntries: 3, maxEntryBytes: 10, maxTotalBytes: 20 });
  // The first three take 4 + 8 + 4 = 16 bytes and fill the 3 places. The fourth needs 10: dropping
  // the oldest leaves 12 + 10 = 22, still above 20, so the second goes too and 4 + 10 = 14 remain.
  const tokens = ['1234', '12345678', '1234', '1234567890'].map((html) => {
    const staged = small.stage(html);
    return 'token' in staged ? staged.token : '';
  });
  expect([small.size(), small.totalBytes()]).toEqual([2, 14]);
  expect(tokens.map((token) => small.consume(token)?.html)).toEqual([
    undefined,
    undefined,
    '1234',
    '1234567890',
  ]);
  // Consuming a document gives its bytes back.
  expect(small.totalBytes()).toBe(0);
});
