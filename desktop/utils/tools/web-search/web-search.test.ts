/*
 * Runs searches and article reads through the real modules, with one local server in the place of
 * all hosts. Requests to the open sources are led there by a replaced connection, those to the
 * keyed service by its base URL. The server notes what it receives in `calls` and picks its
 * response from `answers` by host name. Settings, environment, both records and the cache folder
 * are reset before each test, but the clock is shared, so a test that moves it far has to move it
 * back.
 */
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { createServer, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { DAY_MS } from '#shared/values/durations.js';
import type { ApiUsage } from '../../models/usage-log/log-api-usage.js';
import type { SendRequest } from '../../system/http/safe-fetch/request-once.js';
import { createSafeFetch } from '../../system/http/safe-fetch.js';
import type { SearchResult } from './search-request.js';
import { createWebSearch, type SearchOptions } from './web-search.js';

type Call = { address: URL; authorization?: string; body: string };

/**
 * In the order of arrival, which the tests use to check which source was asked first or last.
 */
let calls: Call[] = [];
/** What each host answers; the others are out of reach. */
let answers: Record<string, { status?: number; body: string }> = {};
const server = createServer(async (req, res) => {
  const chunks = await req.toArray();
  const address = new URL(req.url!, `https://${req.headers.host}`);
  calls.push({ address, authorization: req.headers.authorization, body: Buffer.concat(chunks).toString() });
  const answer = answers[address.hostname];
  // Cutting the connection looks like a network failure to the caller, not like an HTTP error.
  if (answer) res.writeHead(answer.status ?? 200).end(answer.body);
  else res.destroy();
});
// Port 0 lets the system choose a free one, which is known only once the server listens.
await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
const { port } = server.address() as AddressInfo;

/**
 * Speaks plain HTTP where the code expects HTTPS, so no certificate is needed. The spread comes
 * first, so that the local host and port win.
 */
const connect: SendRequest = (options, onResponse) =>
  request({ ...options, host: '127.0.0.1', family: 4, port }, onResponse);

const memoryPath = await mkdtemp(join(tmpdir(), 'web-search-'));
/**
 * Starts at the real time, because the cache also compares this clock with modification times from
 * the file system.
 */
const clock = createTestClock(Date.now());
const { searchWeb, extractArticle } = createWebSearch({
  safeFetch: createSafeFetch({
    // Answers without DNS. Nothing connects to this address, as `connect` puts its own host in.
    lookup: (_name, _options, answer) => answer(null, [{ address: '93.184.216.34', family: 4 }]),
    httpsRequest: connect,
  }),
  tavilyUrl: `http://127.0.0.1:${port}`,
  clock,
});

const settings = { tavilyApiKey: '', redactPII: false };
const settingsManager = { getSettings: () => settings };
const search = (options: Partial<SearchOptions>) =>
  searchWeb({ query: 'tide tables', settingsManager, resolvedPaths: { memoryPath }, ...options });

beforeEach(async () => {
  // A key in the developer's own environment would otherwise turn the keyless tests into keyed
  // ones.
  vi.stubEnv('TAVILY_API_KEY', '');
  Object.assign(settings, { tavilyApiKey: '', redactPII: false });
  calls = [];
  answers = {};
  // Most tests share one query, so an answer left on disk could replace a request that the next
  // test counts on.
  await rm(join(memoryPath, 'web-cache'), { recursive: true, force: true });
});
afterAll(async () => {
  server.close();
  await rm(memoryPath, { recursive: true });
});

const fixture = async (name: string) => ({
  body: await readFile(join(import.meta.dirname, 'fixtures', name), 'utf8'),
});

test('without a key, open sources are searched one after the other', async () => {
  answers = {
    'html.duckduckgo.com': await fixture('results-page.html'),
    'en.wikipedia.org': await fixture('open-search.json'),
    'news.google.com': await fixture('news-feed.xml'),
  };
  expect(await search({ maxResults: 4 })).toEqual({
    query: 'tide tables',
    provider: 'fallback',
    results: [
      {
        title: 'Tides & currents',
        url: 'https://tides.example/a?b=1',
        snippet: 'High and low water for today.',
      },
      { title: 'Harbour times', url: 'https://harbour.example/', snippet: 'When to sail' },
      { title: 'Tide table', url: 'https://en.wikipedia.org/wiki/Tide_table', snippet: '' },
      {
        title: 'Spring tide ahead – The Pier',
        url: 'https://news.example/1',
        snippet: 'Spring tide ahead The Pier',
      },
    ],
  });
  // Object keys keep the order in which they were written, so `answers` also states the expected
  // order of the calls.
  expect(calls.map(({ address }) => address.hostname)).toEqual(Object.keys(answers));
  // The default of 30 days reaches this source as `m`.
  expect(calls[0]?.address.searchParams.get('df')).toBe('m');

  // Topic and count differ from the search above, so this one is not answered from the cache.
  const { results } = (await search({ topic: 'news' })) as { results: SearchResult[] };
  expect(results.map(({ url }) => new URL(url).hostname)).not.toContain('en.wikipedia.org');
});

test('only answers count: one source may fail, but not all of them', async () => {
  expect(await search({})).toMatchObject({ error: 'No search service could be reached' });
  answers = { 'news.google.com': await fixture('news-feed.xml') };
  const found = await search({ site: 'news.example', freshnessDays: 7 });
  expect(found).toMatchObject({ results: [{ url: 'https://news.example/1' }] });
  // The site and the seven days travel inside the query text itself.
  expect(calls.at(-1)?.address.searchParams.get('q')).toBe('tide tables site:news.example when:7d');
});

// The key in the settings goes before the one in the environment. Blank or sealed text counts as
// no key, and the search then ends before a request is made, so `calls` stays empty.
test.each([
  ['tvly-own', 'tvly-other', 'Bearer tvly-own'],
  ['', 'tvly-other', 'Bearer tvly-other'],
  ['  ', '', undefined],
  // As a key stays in the settings that could not be opened.
  ['v1:c2VhbGVk', '', undefined],
])('with "%s" in the settings and "%s" in the environment, %s is sent', async (own, other, sent) => {
  settings.tavilyApiKey = own;
  vi.stubEnv('TAVILY_API_KEY', other);
  answers = { '127.0.0.1': { body: '{"results": []}' } };
  await search({ provider: 'tavily' });
  expect(calls.map(({ authorization }) => authorization)).toEqual(sent ? [sent] : []);
});

test('a key brings the better service, whose answers are kept for ten minutes', async () => {
  settings.tavilyApiKey = 'tvly-secret';
  const results = [
    { title: 'Tides', url: 'https://a.example', content: 'Now', published_date: '2026-05-01' },
  ];
  answers = { '127.0.0.1': { body: JSON.stringify({ results }) } };
  const usage: ApiUsage[] = [];
  // `push` returns the new length, so this resolves to true.
  const usageLog = { recordUsage: async (record: ApiUsage) => usage.push(record) > 0 };
  const options = {
    usageLog,
    feature: 'news-scan-tavily',
    topic: 'news',
    maxResults: 50,
    site: 'a.example',
  } as const;
  const answer = {
    query: 'tide tables',
    provider: 'tavily',
    results: [{ title: 'Tides', url: 'https://a.example', snippet: 'Now', publishedAt: '2026-05-01' }],
  };
  expect(await search(options)).toEqual(answer);
  expect(await search(options)).toEqual(answer);
  // The second search was answered from the cache.
  expect(calls).toHaveLength(1);
  expect(calls[0]?.authorization).toBe('Bearer tvly-secret');
  // The 50 results asked for are limited to 20, and the 30 days are the default.
  expect(JSON.parse(calls[0]!.body)).toEqual({
    query: 'tide tables',
    topic: 'news',
    search_depth: 'advanced',
    include_answer: false,
    max_results: 20,
    days: 30,
    include_domains: ['a.example'],
  });
  // One record for two searches: an answer from the cache is not booked again.
  expect(usage).toMatchObject([
    { provider: 'tavily', model: 'search-advanced', route: '/api/web-search', feature: 'news-scan-tavily' },
  ]);
  await clock.advance(10 * 60 * 1000);
  await search(options);
  expect(calls).toHaveLength(2);
  // The clock was ahead, and is set right.
  await clock.advance(-300 * DAY_MS);
  // The kept answer now seems to come from 300 days in the future, which does not count as recent
  // either.
  await search(options);
  await clock.advance(300 * DAY_MS);
  expect(calls).toHaveLength(3);
});

test('what goes wrong at the service is told without the key', async () => {
  settings.tavilyApiKey = 'tvly-secret';
  answers = { '127.0.0.1': { status: 401, body: 'tvly-secret is no key' } };
  expect(await search({})).toEqual({ error: 'Tavily error 401', details: '[key] is no key' });
  const article = await extractArticle({ url: 'https://a.example', settingsManager });
  expect(article).toMatchObject({ error: 'Tavily extract error 401' });
  // Not even the cache folder exists, since failed answers are not stored.
  expect(await readdir(memoryPath)).toEqual([]);
});

// A phone number needs at least 7 digits, so 20 and 12 stay. The date has 8 and fits the pattern,
// but is spared for its form.
test.each([
  ['call +44 20 7946 0958 or ann@example.org', 'call [redacted-phone] or [redacted-email]'],
  ['weather 2026-05-15 in Hull, 20 degrees, room 12', 'weather 2026-05-15 in Hull, 20 degrees, room 12'],
])('with redaction on, %j is sent as %j', async (query, sent) => {
  settings.redactPII = true;
  answers = { 'html.duckduckgo.com': await fixture('results-page.html') };
  await search({ query, maxResults: 1 });
  expect(calls[0]?.address.searchParams.get('q')).toBe(sent);
});

test('an article is read to its limit', async () => {
  expect(await extractArticle({ url: 'https://a.example', settingsManager })).toEqual({
    error: 'Tavily API key required for article extraction',
  });
  settings.tavilyApiKey = 'tvly-secret';
  answers = { '127.0.0.1': { body: JSON.stringify({ results: [{ raw_content: 'a'.repeat(40_000) }] }) } };
  expect(await extractArticle({ url: 'https://a.example', settingsManager })).toEqual({
    url: 'https://a.example',
    content: 'a'.repeat(30_000),
  });
  // The same address now gives another outcome, as articles are not cached.
  answers = { '127.0.0.1': { body: '{"results": []}' } };
  expect(await extractArticle({ url: 'https://a.example', settingsManager })).toEqual({
    error: 'Tavily extract returned no results',
  });
});
