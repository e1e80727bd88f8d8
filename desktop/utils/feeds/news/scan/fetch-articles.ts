/*
 * Collects the raw material of a scan: articles from one web search per interest, and the
 * addresses that recent digests have already used. Both searches and digests look back over the
 * same number of days when the caller passes the shared constant. Failed searches are remembered
 * as one problem beside the articles, so a partly successful round still yields something.
 */
import type { NewsInterest, SearchProblem } from '#shared/news/news.js';
import { cutText } from '#shared/texts/cut-text.js';
import { isStopped } from '#shared/values/is-stopped.js';
import { shiftDay } from '#shared/values/local-day.js';
import { searchByTurns } from '../../../profile/interests/search-by-turns.js';
import { listDigestFiles, normalizeUrl, readDigest } from '../digest-store.js';
import type { NewsServices } from '../news-services.js';
import { nameSearchProblem } from './search-problems.js';

export type NewsArticle = {
  title: string;
  url: string;
  snippet: string;
  /** As the search reported it. */
  publishedAt: string | null;
  /** Whose search has found it. */
  interestTitle: string;
};

/**
 * With 5 for each interest, 8 full searches reach the cap of 40.
 */
const MAX_ARTICLES_PER_INTEREST = 5;
/** Bounds the prompt. Once it is reached, the other interests wait for the next scan. */
const RAW_ARTICLES_HARD_CAP = 40;
export const DEDUPE_DAYS_BACK = 7;

/** One search for each interest, one after the other. One that fails costs only its own articles. */
export async function fetchArticlesForInterests(
  interests: NewsInterest[],
  { resolvedPaths, settingsManager, usageLog, webSearch, debugLog }: NewsServices,
): Promise<{ articles: NewsArticle[]; problem?: SearchProblem }> {
  let problem: SearchProblem | undefined;
  const articles: NewsArticle[] = [];
  // Counts the array as it stands at the moment of asking, so it has to stay a function that
  // `searchByTurns` can call between searches.
  const isEnough = () => articles.length >= RAW_ARTICLES_HARD_CAP;
  await searchByTurns({ resolvedPaths, scan: 'news', interests, isEnough, search });
  // The last search may overshoot: 38 articles and 5 more make 43, of which 40 are kept.
  return { articles: articles.slice(0, RAW_ARTICLES_HARD_CAP), problem };

  // The answer says whether the search itself worked; one that finds nothing still counts as done.
  async function search({ title: interestTitle }: NewsInterest): Promise<boolean> {
    try {
      const answer = await webSearch.searchWeb({
        query: interestTitle,
        maxResults: MAX_ARTICLES_PER_INTEREST,
        freshnessDays: DEDUPE_DAYS_BACK,
        topic: 'news',
        settingsManager,
        resolvedPaths,
        usageLog,
        feature: 'news-scan-tavily',
      });
      if ('error' in answer) {
        // A later failure replaces the earlier one, and a later success does not clear it.
        problem = nameSearchProblem(answer.error);
        return false;
      }
      const results = answer.results.filter(({ url }) => url);
      articles.push(
        ...results.map(({ title, url, snippet, publishedAt }) => ({
          title: cutText(title, 200),
          url,
          snippet: cutText(snippet, 500),
          publishedAt: publishedAt ?? null,
          interestTitle,
        })),
      );
      return true;
    } catch (error) {
      // A stop must leave the whole round. Swallowed here, it would pass for one failed search and
      // the next interest would be searched.
      if (isStopped(error)) throw error;
      debugLog('[news] search failed');
      problem = 'unreachable';
      return false;
    }
  }
}

/** The keys of all addresses that the digests of the last days name. */
export async function collectRecentSourceUrls(
  { resolvedPaths, clock }: Pick<NewsServices, 'resolvedPaths' | 'clock'>,
  daysBack: number,
): Promise<Set<string>> {
  const now = clock.now();
  const firstDay = shiftDay(now, -daysBack);
  const urls = new Set<string>();
  for (const date of await listDigestFiles(resolvedPaths, now)) {
    // Days written as year, month and day sort as text, and the list runs newest first, so the
    // first day that is too old ends the loop. On the 10th with 7 days back, the digest of the 3rd
    // still counts and that of the 2nd does not.
    if (date < firstDay) break;
    const { stories = [] } = (await readDigest(resolvedPaths, date)) ?? {};
    for (const { url } of stories.flatMap(({ sources }) => sources)) urls.add(normalizeUrl(url));
  }
  urls.delete('');
  return urls;
}
