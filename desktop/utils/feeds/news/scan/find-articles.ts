/*
 * Decides whether a scan has anything to write about. It searches for the interests, takes away
 * what recent digests have named, and returns either the articles or a failure with a note for the
 * user. The checks run from the cheapest to the dearest, so without interests no search is made,
 * and without articles no digest is read.
 */
import type { NewsInterest, SearchProblem } from '#shared/news/news.js';
import { SEARCH_PROBLEMS, SOME_NOT_SEARCHED } from '#shared/news/search-problems.js';
import { normalizeUrl } from '../digest-store.js';
import type { NewsServices } from '../news-services.js';
import {
  collectRecentSourceUrls,
  DEDUPE_DAYS_BACK,
  fetchArticlesForInterests,
  type NewsArticle,
} from './fetch-articles.js';
import { failScan, type ScanFailure } from './scan-failure.js';

/** `articles` are all that were found, `fresh` those that no digest of the last days has named. */
export type FoundArticles = {
  articles: NewsArticle[];
  fresh: NewsArticle[];
  /** Why some of the searches have failed. */
  searchProblem?: SearchProblem;
};

export async function findArticles(
  interests: NewsInterest[],
  services: NewsServices,
): Promise<FoundArticles | ScanFailure> {
  if (interests.length === 0) {
    return failScan(
      'no-interests',
      'No active interests yet. Add some via the Interests view first — the news scan curates against them.',
    );
  }
  const { articles, problem } = await fetchArticlesForInterests(interests, services);
  // Asked before the general case below, because a known search problem explains the empty result
  // better than the advice there.
  if (articles.length === 0 && problem) {
    return failScan('no-articles', SEARCH_PROBLEMS[problem], { searchProblem: problem });
  }
  if (articles.length === 0) {
    return failScan(
      'no-articles',
      'No articles came back from web search across any of your interests. Check that searchWeb has a working backend (Tavily API key or network access to Google News RSS fallback).',
    );
  }
  const recentUrls = await collectRecentSourceUrls(services, DEDUPE_DAYS_BACK);
  // Both sides are compared by normalized address, so a trailing slash or a tracking parameter
  // does not make an old article new. Two hits for one address within this scan both stay.
  const fresh = articles.filter(({ url }) => !recentUrls.has(normalizeUrl(url)));
  if (fresh.length > 0) return { articles, fresh, searchProblem: problem };
  // When some searches failed, "every article" covers only the others, and the note has to say so
  // first.
  const unsearched = problem ? `${SOME_NOT_SEARCHED} ${SEARCH_PROBLEMS[problem]} ` : '';
  return failScan(
    'all-duplicates',
    `${unsearched}Every article returned (${articles.length}) appeared in a digest in the last ${DEDUPE_DAYS_BACK} days. Either nothing genuinely new has been published, or your interests are narrow enough that the same stories keep cycling.`,
    { rawArticles: articles.length, skippedDuplicates: articles.length, searchProblem: problem },
  );
}
