/*
 * Answers web searches and reads articles, either through the keyed service or, for searches,
 * through open sources that need no key. A search is first cleaned and limited, then looked up in
 * the cache, and only then sent; answers with results are stored for the next time. Foreseen
 * failures are returned as objects with `error`, so callers check for that field first. Successful
 * keyed calls are booked in the usage log without waiting for it.
 */
import { type Clock, systemClock } from '#base/clock/clock.js';
import { ARTICLE_KEY_MISSING } from '#shared/news/news.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { SettingsValues } from '../../../settings/settings.js';
import { toUsableKey } from '../../models/providers/provider-keys.js';
import { logApiUsage } from '../../models/usage-log/log-api-usage.js';
import type { UsageLog } from '../../models/usage-log/usage-log.js';
import { createSafeFetch, type SafeFetch } from '../../system/http/safe-fetch.js';
import { createKeylessSearch } from './keyless-search.js';
import { createSearchCache } from './search-cache.js';
import { redactContacts, type SearchRequest, type SearchResult } from './search-request.js';
import { createTavily } from './tavily.js';

type Services = {
  settingsManager: { getSettings(): Pick<SettingsValues, 'tavilyApiKey' | 'redactPII'> };
  usageLog?: Pick<UsageLog, 'recordUsage'>;
  /** What the usage log books the call under. */
  feature?: string;
};

export type SearchOptions = Services & {
  query: string;
  /** From 1 to 20. */
  maxResults?: number;
  /** From 0, for pages of any age, to 365. */
  freshnessDays?: number;
  /**
   * Trimmed and put in lower case before use; a blank one counts as none.
   */
  site?: string;
  /** `auto` takes the keyed service when there is a key. */
  provider?: 'auto' | 'tavily' | 'fallback';
  topic?: 'general' | 'news';
  /**
   * Where the cache lives. Without it, the cache takes its folder from the environment or the home
   * directory.
   */
  resolvedPaths?: { memoryPath: string };
};

type SearchAnswer =
  | { query: string; provider: 'tavily' | 'fallback'; results: SearchResult[] }
  | { error: string; details?: string };

type ArticleOptions = Services & { url: string; depth?: 'basic' | 'advanced' };

type ArticleAnswer = { url: string; content: string } | { error: string; details?: string };

type Dependencies = { safeFetch?: SafeFetch; tavilyUrl?: string; clock?: Clock };

export function createWebSearch({
  safeFetch = createSafeFetch(),
  tavilyUrl,
  clock = systemClock,
}: Dependencies = {}) {
  const searchWithoutKey = createKeylessSearch(safeFetch);
  const tavily = createTavily({ url: tavilyUrl });

  /** Rejects when the keyed service cannot be reached. */
  async function searchWeb(options: SearchOptions): Promise<SearchAnswer> {
    const { settingsManager, resolvedPaths, provider = 'auto' } = options;
    // Contacts are already redacted here if the user wants that, so the cache key, the service and
    // the returned `query` all get the same text.
    const request = readRequest(options);
    if (!request.query) return { error: 'query is required' };
    const apiKey = readKey(settingsManager);
    if (provider === 'tavily' && !apiKey) return { error: 'Tavily API key required' };
    // `auto` without a key gives false and leads to the open sources; `fallback` does so even when
    // there is a key.
    const useKey = provider !== 'fallback' && Boolean(apiKey);

    // Made anew for each search, since the folder may differ from call to call. Its state is on
    // disk, so nothing is lost.
    const cache = createSearchCache({ memoryPath: resolvedPaths?.memoryPath, clock });
    // With `useKey` in it, an answer from the open sources is not served once the user has entered
    // a key.
    const key = { ...request, useKey };
    const known = await cache.read<SearchAnswer>(key);
    if (known) return known;
    const answer = useKey ? await searchWithKey(apiKey, request, options) : await searchKeyless(request);
    // Errors and empty lists are not kept, so repeating the search asks again.
    if ('results' in answer && answer.results.length > 0) await cache.write(key, answer);
    return answer;
  }

  async function searchWithKey(
    apiKey: string,
    request: SearchRequest,
    { usageLog, feature = 'tavily-search' }: SearchOptions,
  ): Promise<SearchAnswer> {
    const answer = await tavily.search(apiKey, request);
    if ('error' in answer) return answer;
    // Not awaited, so that the answer does not wait for the log.
    void recordCall(usageLog, { model: 'search-advanced', route: '/api/web-search', feature });
    return { query: request.query, provider: 'tavily', results: answer.results };
  }

  async function searchKeyless(request: SearchRequest): Promise<SearchAnswer> {
    try {
      // The `await` has to stay inside the `try`: a promise passed on as it is would reject past
      // the `catch`.
      return { query: request.query, provider: 'fallback', results: await searchWithoutKey(request) };
    } catch (error) {
      // An empty list would say that there is nothing to find.
      return { error: 'No search service could be reached', details: errorMessage(error) };
    }
  }

  /** The readable text of an article. Never rejects. */
  async function extractArticle(options: ArticleOptions): Promise<ArticleAnswer> {
    const { url, settingsManager, depth = 'basic', usageLog, feature } = options;
    if (!url) return { error: 'url is required' };
    const apiKey = readKey(settingsManager);
    if (!apiKey) return { error: ARTICLE_KEY_MISSING };
    try {
      const answer = await tavily.extract(apiKey, { address: url, depth });
      if ('error' in answer) return answer;
      // Covers both no article and an article without text; neither is booked.
      if (!answer.content) return { error: 'Tavily extract returned no results' };
      void recordCall(usageLog, { model: `extract-${depth}`, route: '/api/news/deep-read', feature });
      return { url, content: answer.content };
    } catch (error) {
      return { error: errorMessage(error) || 'Tavily extract failed' };
    }
  }

  return { searchWeb, extractArticle };
}

/**
 * The instance for the running program, with the real clock and network. Tests make their own.
 */
export const { searchWeb, extractArticle } = createWebSearch();

function readRequest(options: SearchOptions): SearchRequest {
  // Numbers are cut to whole ones and then limited: 50 results become 20, 0 becomes 1, and -3 days
  // become 0, which means any age.
  const { query, maxResults = 5, freshnessDays = 30, site, topic = 'general', settingsManager } = options;
  return {
    query: redactContacts(query.trim(), settingsManager.getSettings()),
    maxResults: Math.min(20, Math.max(1, Math.trunc(maxResults))),
    freshnessDays: Math.min(365, Math.max(0, Math.trunc(freshnessDays))),
    site: site?.trim().toLowerCase() || undefined,
    topic,
  };
}

/**
 * Read anew for each call, so a key changed in the settings counts from the next one. The empty
 * string stands for no key.
 */
function readKey(settingsManager: Services['settingsManager']): string {
  return toUsableKey(settingsManager.getSettings().tavilyApiKey) || process.env.TAVILY_API_KEY || '';
}

function recordCall(
  usageLog: Services['usageLog'],
  call: { model: string; route: string; feature?: string },
) {
  return logApiUsage(usageLog, null, { provider: 'tavily', usage: {}, ...call });
}
