/*
 * Picks the one message that fits an empty pool, from the diagnostics of both sources. The cases
 * are tried from top to bottom and the first match wins, so their order matters. A source that is
 * null was switched off, which is different from one that returned nothing.
 */
import type { CollectedTweets } from './collect-tweets.js';
import { MIN_LIKES_FOR_INCLUSION, MIN_RETWEETS_FOR_INCLUSION } from './search-interests.js';

/** What the user can do about a scan that has found no tweets at all. */
export function explainNoTweets({ feed, search }: Pick<CollectedTweets, 'feed' | 'search'>): string {
  const { error: feedError, status } = feed?.diagnostic ?? {};
  const searches = search?.perInterestDiagnostics ?? [];
  // Only the first failed search is quoted, as a sample.
  const searchError = searches.find(({ error }) => error)?.error;
  // Counts what X returned, not what was kept: interests with 3, 0 and 4 tweets give 7 even though
  // the pool is empty.
  const found = searches.reduce((sum, { returned }) => sum + returned, 0);

  if (feedError && !search) {
    return `Feed pull failed: ${feedError}${status ? ` (HTTP ${status})` : ''}. Enable external search in the directive panel as a fallback, or check that your Twitter OAuth is still valid.`;
  }
  if (feedError && searchError) {
    return `Both sources errored. Feed: ${feedError}. Search sample: ${searchError}. Check the debug log.`;
  }
  if (feed?.diagnostic.returned === 0 && !search) {
    return 'Your feed returned 0 tweets. Likely possibilities: your timeline is quiet right now, or all recent feed tweets are retweets/replies (which we exclude). Enable "Also search outside my feed" in the directive panel to broaden the source pool.';
  }
  if (search && !feed && found === 0 && !searchError) {
    return `Twitter returned 0 tweets across all ${searches.length} interest queries. Likely your interest phrasing is too narrow for Twitter's recent-7-days corpus. Check the debug log for queries sent, or enable "Pull from your feed" in the directive panel.`;
  }
  if (found > 0 && !feed?.diagnostic.returned) {
    return `Search returned ${found} tweets but ALL were filtered out by the engagement threshold (>=${MIN_LIKES_FOR_INCLUSION} likes OR >=${MIN_RETWEETS_FOR_INCLUSION} retweets). Feed returned 0. Lower-engagement tweets exist but were excluded as low-signal.`;
  }
  // Left for mixed cases, such as both sources answering with nothing, or one failing while the
  // other was empty.
  return 'No tweets came back from either source. See the per-source breakdown below for what each returned.';
}
