/*
 * Drives the fetcher through Node's real HTTP client against one local server, with a fixed table
 * in place of DNS. The connect function notes the options chosen for each hop and then turns the
 * connection to that server, so public names can be tested without leaving the machine. A test
 * scripts the replies through `answer`, makes its call, and then reads `requests` and
 * `connections` to see what was sent and where. A last table checks the address rules on their
 * own, without the server.
 */
import { createServer, type IncomingMessage, request, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeEach, expect, test } from 'vitest';
import type { SendRequest } from './safe-fetch/request-once.js';
import { createSafeFetch, isPublicAddress, type SafeFetchOptions } from './safe-fetch.js';

/**
 * Unlike the two lists below, this is not reset between tests, so a test that reaches the server
 * sets its own.
 */
let answer: (req: IncomingMessage, res: ServerResponse) => void;
let requests: IncomingMessage[] = [];
let connections: { host?: string | null; servername?: string }[] = [];
const server = createServer((req, res) => {
  requests.push(req);
  answer(req, res);
});
// The port is known only once the server listens, and `connect` reads it for each connection.
await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
afterAll(() => {
  // Some replies are never finished, and `close` alone would wait for connections that are still
  // busy.
  server.closeAllConnections();
  server.close();
});
beforeEach(() => {
  requests = [];
  connections = [];
});

/**
 * An absent name makes the lookup fail, while an empty list makes it succeed without an address.
 * Both have to end as DNS_UNAVAILABLE.
 */
const NAMES: Record<string, string[]> = {
  'example.org': ['93.184.216.34', '2600::1'],
  'other.org': ['2600::1'],
  'half-private.org': ['93.184.216.34', '10.0.0.1'],
  localhost: ['127.0.0.1'],
  'empty.org': [],
};

/** The real client, led to the test server once the address it was given has been noted. */
const connect: SendRequest = (options, onResponse) => {
  connections.push(options);
  const { port } = server.address() as AddressInfo;
  // The family is forced to 4 because the noted address may be IPv6 while the server listens on
  // 127.0.0.1. Hops to https go through this plain client too, so no certificate is needed.
  return request({ ...options, host: '127.0.0.1', family: 4, port }, onResponse);
};

const safeFetch = createSafeFetch({
  lookup(hostname, _options, callback) {
    const addresses = NAMES[hostname];
    if (!addresses) callback(new Error(`getaddrinfo ENOTFOUND ${hostname}`), []);
    else
      callback(
        null,
        addresses.map((address) => ({ address, family: address.includes(':') ? 6 : 4 })),
      );
  },
  httpRequest: connect,
  httpsRequest: connect,
});

const redirectTo = (location?: string) => (_req: IncomingMessage, res: ServerResponse) => {
  res.writeHead(302, location === undefined ? {} : { location }).end('body of the redirect');
};

test('gives the answer of a public site, whatever its status, with harmless headers only', async () => {
  answer = (_req, res) => {
    // 600 characters are over the 512 that a header value may keep, so the result below holds a
    // cut one.
    res.setHeader('Content-Type', 'x'.repeat(600));
    res.writeHead(404, { 'Set-Cookie': 'a=b', ETag: '"1"' }).end('Grüße');
  };
  // The URL parser lowers the scheme and host. The fragment stays in the reported address but is
  // not sent, and the caller's own host header is dropped whatever its case.
  const result = await safeFetch('HTTP://Example.org:8080/a?b=c#d', {
    headers: { hOST: 'inner', accept: 'text/*' },
  });
  expect(result).toMatchObject({ url: 'http://example.org:8080/a?b=c#d', redirects: 0, statusCode: 404 });
  expect(result.body.toString()).toBe('Grüße');
  expect(result.headers).toEqual({ 'content-type': 'x'.repeat(512), etag: '"1"' });
  expect(requests[0]).toMatchObject({
    url: '/a?b=c',
    headers: { host: 'example.org:8080', accept: 'text/*' },
  });
  // The approved address, so that no second lookup can lead elsewhere.
  expect(connections[0]?.host).toBe('93.184.216.34');
});

test.each([
  ['notes.html', 'INVALID_URL'],
  ['file:///etc/passwd', 'SCHEME_FORBIDDEN'],
  ['http://user@example.org/', 'URL_CREDENTIALS_FORBIDDEN'],
  ['http://localhost/', 'DESTINATION_BLOCKED'],
  ['http://half-private.org/', 'DESTINATION_BLOCKED'],
  ['http://127.1/', 'DESTINATION_BLOCKED'],
  ['http://2130706433/', 'DESTINATION_BLOCKED'],
  ['http://169.254.169.254/latest', 'DESTINATION_BLOCKED'],
  ['http://[::ffff:127.0.0.1]/', 'DESTINATION_BLOCKED'],
  ['http://Metadata.Google.Internal./', 'DESTINATION_BLOCKED'],
  ['http://a.metadata.google.internal/', 'DESTINATION_BLOCKED'],
  ['http://instance-data/', 'DESTINATION_BLOCKED'],
  ['http://empty.org/', 'DNS_UNAVAILABLE'],
  ['http://unknown.org/', 'DNS_UNAVAILABLE'],
])('%s is refused without a connection: %s', async (url, code) => {
  await expect(safeFetch(url)).rejects.toMatchObject({ name: 'SafeFetchError', code });
  expect(connections).toEqual([]);
});

// The first row has both a missing location and a limit of 0: the missing location is judged
// first, so it decides the code.
test.each<[string | undefined, SafeFetchOptions, string]>([
  [undefined, { maxRedirects: 0 }, 'INVALID_REDIRECT'],
  ['/next', { maxRedirects: 0 }, 'TOO_MANY_REDIRECTS'],
  ['/again', {}, 'TOO_MANY_REDIRECTS'],
  ['http://', {}, 'INVALID_REDIRECT'],
  ['file:///etc/passwd', {}, 'SCHEME_FORBIDDEN'],
  ['http://a:b@example.org/', {}, 'URL_CREDENTIALS_FORBIDDEN'],
  ['http://10.0.0.1/', {}, 'DESTINATION_BLOCKED'],
])('a redirect to %s with %j ends with %s', async (location, options, code) => {
  answer = redirectTo(location);
  await expect(safeFetch('http://example.org/', options)).rejects.toMatchObject({ code });
  // With the default of 5 redirects, the first request and five followed redirects make 6. The
  // sixth redirect is refused before anything more is sent.
  expect(requests).toHaveLength(location === '/again' ? 6 : 1);
});

test("the user's credentials stay at the site they are for", async () => {
  const steps = [redirectTo('/b'), redirectTo('https://other.org/c'), redirectTo('http://example.org/d')];
  // Each request takes the next step from the queue; the fourth finds it empty and gets the final
  // answer.
  answer = (req, res) => (steps.shift() ?? (() => res.end('done')))(req, res);
  const headers = { Authorization: 'Bearer a', cookie: 'b', accept: 'text/html' };
  const result = await safeFetch('http://example.org/a', { headers });
  expect(result).toMatchObject({ url: 'http://example.org/d', redirects: 3, statusCode: 200 });
  const sent = requests.map(({ url, headers }) => [
    url,
    headers.authorization,
    headers.cookie,
    headers.accept,
  ]);
  // Credentials survive the hop within one origin and go at the first change of it. They do not
  // come back at `/d`, although that is the first site again.
  expect(sent).toEqual([
    ['/a', 'Bearer a', 'b', 'text/html'],
    ['/b', 'Bearer a', 'b', 'text/html'],
    ['/c', undefined, undefined, 'text/html'],
    ['/d', undefined, undefined, 'text/html'],
  ]);
  // The server name is passed for the https hop, since the connection itself goes to a bare
  // address.
  expect(connections[2]).toMatchObject({ host: '2600::1', servername: 'other.org' });
});

test('a body may fill the limit but not pass it, declared or not', async () => {
  const options = { maxBytes: 10 };
  answer = (_req, res) => res.end('0123456789');
  expect((await safeFetch('http://example.org/', options)).body).toHaveLength(10);
  // Only one byte is sent and the answer stays open, so the declared 11 alone must cause the
  // refusal.
  answer = (_req, res) => res.writeHead(200, { 'Content-Length': 11 }).write('0');
  await expect(safeFetch('http://example.org/', options)).rejects.toMatchObject({ code: 'BODY_TOO_LARGE' });
  // Nothing is declared here, so the refusal must come from counting: 10 bytes still fit, the
  // eleventh does not.
  answer = (_req, res) => {
    res.write('0123456789');
    res.write('0');
  };
  await expect(safeFetch('http://example.org/', options)).rejects.toMatchObject({ code: 'BODY_TOO_LARGE' });
});

test('the deadline and the caller end a call at any stage, and its connection with it', async () => {
  const closed: string[] = [];
  answer = (req, res) => {
    // Noting each closed answer shows that an ended call gives up its connection too, not only its
    // promise.
    res.on('close', () => closed.push(req.url ?? ''));
    // `/head` never gets even a status, while `/body` gets its headers and then stalls, which
    // covers both stages of waiting.
    if (req.url === '/body') res.write('half');
  };
  const late = ['/head', '/body'].map((path) => {
    // Long enough for the call to reach its stage on a busy machine.
    const call = safeFetch(`http://example.org${path}`, { timeoutMs: 2000 });
    return expect(call).rejects.toMatchObject({ code: 'DEADLINE_EXCEEDED' });
  });
  await Promise.all(late);
  const caller = new AbortController();
  const call = safeFetch('http://example.org/body', { signal: caller.signal });
  // Two requests came from the late calls, so the third shows that this one has reached the server
  // before it is cancelled.
  await expect.poll(() => requests.length).toBe(3);
  caller.abort();
  await expect(call).rejects.toMatchObject({ code: 'ABORTED' });
  // The server learns of a closed connection a little after the client has rejected, and in no
  // fixed order, hence the polling and sorting.
  await expect.poll(() => closed.toSorted()).toEqual(['/body', '/body', '/head']);

  // This lookup never calls back, so only the race against the cancellation can end the call.
  const deaf = createSafeFetch({ lookup: () => {} });
  await expect(deaf('http://example.org/', { timeoutMs: 10 })).rejects.toMatchObject({
    code: 'DEADLINE_EXCEEDED',
  });
  // The controller serves as the options because it has a `signal`, which is already aborted by
  // now.
  await expect(deaf('http://example.org/', caller)).rejects.toMatchObject({ code: 'ABORTED' });
});

test('a broken connection tells nothing of the system error behind it', async () => {
  answer = (_req, res) => res.destroy();
  await expect(safeFetch('http://example.org/')).rejects.toThrow(/^Connection failed$/);
  answer = (_req, res) => res.writeHead(200, { 'Content-Length': 9 }).write('half', () => res.destroy());
  await expect(safeFetch('http://example.org/')).rejects.toThrow(/^Response stream failed$/);
  // Node refuses a header name with a space while the request is being created, before there is
  // any connection.
  await expect(safeFetch('http://example.org/', { headers: { 'a b': 'c' } })).rejects.toThrow(
    /^Connection could not be created$/,
  );
});

test.each([
  ['8.8.8.8', true],
  ['100.63.255.255', true],
  ['100.64.0.0', false],
  ['172.31.255.255', false],
  ['172.32.0.0', true],
  ['198.19.255.255', false],
  ['255.255.255.255', false],
  ['[2600::1]', true],
  ['::ffff:8.8.8.8', true],
  ['::ffff:a00:1', false],
  ['::', false],
  ['::1', false],
  ['64:ff9b::808:808', false],
  ['2001:1ff::1', false],
  ['2001:200::1', true],
  ['2001:db8::1', false],
  ['2002:a00:1::', false],
  ['3fff:fff::1', false],
  ['fc00::1', false],
  ['fe80::1%eth0', false],
  ['example.org', false],
  ['', false],
])('%s is public: %s', (address, isPublic) => {
  expect(isPublicAddress(address)).toBe(isPublic);
});
