import { expect, test, vi } from 'vitest';
import { FIXED_REMOTE_ORIGIN, FIXED_REMOTE_PREFIX, LARGE_FILE_HOSTS } from './embedding-model.js';
import { createRestrictedModelFetch, type ModelFetch } from './restricted-model-fetch.js';

const fileUrl = `${FIXED_REMOTE_ORIGIN}${FIXED_REMOTE_PREFIX}config.json`;
const largeFileUrl = `https://${LARGE_FILE_HOSTS[0]}/file`;
const redirectTo = (location: string) => new Response(null, { status: 302, headers: { location } });

// The fourth case swaps the 40 hex digits of the revision for a branch name, which passes the
// repository check and fails the one after it. The lower-case `post` is refused as well, since the
// method is put in capitals first.
test.each([
  ['not a url', 'GET', 'rejected a non-URL request'],
  ['https://example.org/config.json', 'GET', 'restricted to the fixed MiniLM repository'],
  [`${FIXED_REMOTE_ORIGIN}/other/model/resolve/main/x`, 'GET', 'restricted to the fixed MiniLM repository'],
  [fileUrl.replace(/[0-9a-f]{40}/, 'main'), 'GET', 'requires the pinned immutable revision'],
  [fileUrl, 'post', 'permits only GET or HEAD requests'],
])('refuses %s by %s', async (url, method, message) => {
  const baseFetch = vi.fn<ModelFetch>();
  await expect(createRestrictedModelFetch(baseFetch)(url, { method })).rejects.toThrow(message);
  // The refusal has to come before anything is sent, not after an answer.
  expect(baseFetch).not.toHaveBeenCalled();
});

test('follows a redirect to a download host without the secrets of the first request', async () => {
  const seen: [string, string | null][] = [];
  const fetchModel = createRestrictedModelFetch(async (url, options) => {
    const headers = new Headers(options?.headers);
    // Null here means that both headers are gone, since the cookie is looked at when there is no
    // authorization.
    seen.push([String(url), headers.get('authorization') ?? headers.get('cookie')]);
    return url === fileUrl ? redirectTo(largeFileUrl) : new Response('content');
  });
  const response = await fetchModel(fileUrl, { headers: { Authorization: 'secret', Cookie: 'secret' } });
  expect(await response.text()).toBe('content');
  expect(seen).toEqual([
    [fileUrl, 'secret'],
    [largeFileUrl, null],
  ]);
});

test.each([
  ['https://example.org/file', 'rejected redirect host/path: https://example.org'],
  [largeFileUrl.replace('https', 'http'), 'rejected redirect host/path: http://'],
  [`${FIXED_REMOTE_ORIGIN}/login`, `rejected redirect host/path: ${FIXED_REMOTE_ORIGIN}`],
  ['', 'redirect without a location'],
  [fileUrl, 'exceeded the redirect limit'],
])('does not follow a redirect to "%s"', async (location, message) => {
  const baseFetch = vi.fn<ModelFetch>(async () => redirectTo(location));
  await expect(createRestrictedModelFetch(baseFetch)(fileUrl)).rejects.toThrow(message);
  // A file that redirects to itself is an allowed target each time, so it uses up the first
  // request and five redirects. The other targets are refused after the first answer.
  expect(baseFetch).toHaveBeenCalledTimes(location === fileUrl ? 6 : 1);
});

// The steps build on each other, as one fetch keeps its total. The first 6 bytes fit both limits;
// the second 6 make 12, over the 10 for all. Seven bytes then break the limit of one response,
// which is checked before the total.
test('stops a body at the limit of one response and at that of all together', async () => {
  const body = (length: number, headers = {}) => new Response('x'.repeat(length), { headers });
  const baseFetch = vi.fn<ModelFetch>(async () => body(6));
  const fetchModel = createRestrictedModelFetch(baseFetch, { maxResponseBytes: 6, maxAggregateBytes: 10 });
  expect(await (await fetchModel(fileUrl)).text()).toBe('xxxxxx');
  const second = await fetchModel(fileUrl);
  await expect(second.text()).rejects.toThrow('aggregate exceeds 10 bytes');
  baseFetch.mockResolvedValue(body(7));
  const undeclared = await fetchModel(fileUrl);
  await expect(undeclared.text()).rejects.toThrow('response exceeds 6 bytes');
  baseFetch.mockResolvedValue(body(1, { 'content-length': '7' }));
  // Here the declared length is enough: the call itself fails, before anybody reads the body,
  // which holds one byte.
  await expect(fetchModel(fileUrl)).rejects.toThrow('response exceeds 6 bytes');
});

test('tells how far a large download is', async () => {
  const MB = 1024 * 1024;
  const body = new ReadableStream({
    start(controller) {
      // Of 4 MB declared, 1, 2 and 4 MB have arrived after the three chunks, hence 25, 50 and 100.
      for (const size of [1, 1, 2]) controller.enqueue(new Uint8Array(size * MB));
      controller.close();
    },
  });
  const baseFetch = async () => new Response(body, { headers: { 'content-length': String(4 * MB) } });
  const told = vi.fn();
  await (await createRestrictedModelFetch(baseFetch, {}, told)(fileUrl)).arrayBuffer();
  expect(told.mock.calls).toEqual([[25], [50], [100]]);
});

test('the time limit covers the headers and the body, and the caller can cancel', async () => {
  // Never settles, so only the deadline or the caller's signal can end the wait.
  const silence = new Promise<never>(() => {});
  const slowBody = new ReadableStream({ pull: () => silence });
  const limits = { responseTimeoutMs: 20 };
  const timedOut = `timed out after 20ms: ${fileUrl}`;
  await expect(createRestrictedModelFetch(() => silence, limits)(fileUrl)).rejects.toThrow(timedOut);
  const response = await createRestrictedModelFetch(async () => new Response(slowBody), limits)(fileUrl);
  await expect(response.text()).rejects.toThrow(timedOut);
  const cancelled = createRestrictedModelFetch(() => silence)(fileUrl, { signal: AbortSignal.abort('stop') });
  await expect(cancelled).rejects.toThrow('Embedding acquisition was cancelled');
});
