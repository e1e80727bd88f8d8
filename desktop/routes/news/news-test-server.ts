/*
 * Builds a running news API for tests from the real routes, news logic and web search, and
 * replaces what lies around them: a temporary profile folder, a test clock, a test model provider
 * and one local HTTP server that plays both the search service and the web pages. Tests fill
 * `found` and `pages`, call the API, then look at `searches`, the notifications or the written
 * files. One server serves all tests of a file, which call reset between them.
 */
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { createServer, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { startTestServer } from '../../server/test-server.js';
import { createNews } from '../../utils/feeds/news/news.js';
import { createTestErrands } from '../../utils/jobs/errands/test-errands.js';
import { createNotificationStore } from '../../utils/jobs/notifications/notification-store.js';
import { startTestWriter } from '../../utils/models/model-policy/test-writer.js';
import { createSafeFetch } from '../../utils/system/http/safe-fetch.js';
import { createWebSearch } from '../../utils/tools/web-search/web-search.js';
import { createNewsRoutes } from './index.js';

/** The news routes at noon of a summer day, with a search service, web pages and model providers on this machine. */
export async function startNewsServer() {
  const profileRoot = await mkdtemp(join(tmpdir(), 'news-'));
  const resolvedPaths = { memoryPath: join(profileRoot, 'memories') };
  // Months count from 0, so this is 10 June 2026, 12:00 in the machine's own time zone.
  const clock = createTestClock(new Date(2026, 5, 10, 12).getTime());
  const notificationStore = createNotificationStore({ clock });
  const searches: JsonRecord[] = [];
  /** What the search service finds for a query, or the status of its refusal. It never answers where there is `null`. */
  const found: Record<string, JsonRecord[] | number | null> = {};
  /** By their path, whichever site they are on. */
  const pages: Record<string, string> = {};

  const web = createServer(async (req, res) => {
    const text = Buffer.concat(await req.toArray()).toString();
    // req.url holds only a path, so URL needs some base to parse it. The host of that base is not
    // used.
    const { pathname } = new URL(req.url!, 'https://news.example');
    if (pathname !== '/search') {
      const page = pages[pathname];
      res.writeHead(page ? 200 : 404, { 'content-type': 'text/html' }).end(page);
      return;
    }
    const search: JsonRecord = JSON.parse(text);
    searches.push(search);
    // Both null and undefined fall through `??`, so `in` tells them apart: a query set to null
    // stays null, one that nobody set gets 500.
    const results = found[textOf(search.query)] ?? (textOf(search.query) in found ? null : 500);
    // Returning without ending the response leaves the search hanging until the caller gives up or
    // afterAll closes the connections.
    if (results === null) return;
    res.writeHead(typeof results === 'number' ? results : 200).end(JSON.stringify({ results }));
  });
  await new Promise<void>((resolve) => web.listen(0, '127.0.0.1', resolve));
  const { port } = web.address() as AddressInfo;
  // Each name resolves to a public address, but httpsRequest then puts its own host and port over
  // the given options, so the request goes to the local server over plain HTTP.
  const safeFetch = createSafeFetch({
    lookup: (_name, _options, answer) => answer(null, [{ address: '93.184.216.34', family: 4 }]),
    httpsRequest: (options, onResponse) =>
      request({ ...options, host: '127.0.0.1', family: 4, port }, onResponse),
  });

  const { provider, settings, settingsManager, writeText } = await startTestWriter({
    tavilyApiKey: 'tvly-secret',
  });
  // Shared by the news and its routes, so that a test moves one clock and stops errands in one
  // place.
  const context = { debugLog: () => {}, clock, errands: createTestErrands() };
  const news = createNews({
    ...context,
    resolvedPaths,
    settingsManager,
    writeText,
    usageLog: { recordUsage: async () => true },
    notificationStore,
    webSearch: createWebSearch({ safeFetch, tavilyUrl: `http://127.0.0.1:${port}` }),
    safeFetch,
  });
  const api = await startTestServer(createNewsRoutes({ ...context, news }));

  afterAll(async () => {
    web.close();
    // Searches left hanging would otherwise keep their connections, and the server, open.
    web.closeAllConnections();
    await rm(profileRoot, { recursive: true });
  });

  // Content is always written as JSON, so the text 'damaged' becomes a valid JSON string, not a
  // broken file.
  async function write(path: string, content: unknown): Promise<void> {
    const file = join(profileRoot, path);
    await mkdir(dirname(file), { recursive: true });
    await writeFile(file, JSON.stringify(content));
  }

  /** Back to an empty profile. */
  async function reset(): Promise<void> {
    provider.reset();
    // Emptied in place, because the tests and the server hold the same array; a new one would be
    // seen by only one side.
    searches.length = 0;
    for (const known of [found, pages]) for (const key of Object.keys(known)) delete known[key];
    await rm(profileRoot, { recursive: true });
    await mkdir(profileRoot);
  }

  return {
    ...api,
    clock,
    errands: context.errands,
    news,
    notificationStore,
    searches,
    found,
    pages,
    settings,
    provider,
    write,
    read: async (path: string) => JSON.parse(await readFile(join(profileRoot, path), 'utf8')),
    reset,
  };
}
