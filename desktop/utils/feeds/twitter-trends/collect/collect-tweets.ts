/*
 * Gathers tweets from the feed and from searches, as the settings allow, and sets apart those that
 * no recent digest cites. The sources are read one after the other, merged into one pool, and then
 * compared with the ids of earlier digests. When the pool is empty, or nothing in it is new, a
 * `ScanFailure` that tells why is returned in place of the tweets.
 */
import type { TwitterTrendSettings } from '#shared/news/twitter-trends.js';
import { collectRecentTweetIds } from '../digest-store.js';
import { failScan, type ScanFailure } from '../scan-failure.js';
import type { TrendServices } from '../trend-services.js';
import type { CollectedTweet } from './collected-tweet.js';
import { explainNoTweets } from './explain-no-tweets.js';
import { type FeedRead, fetchTweetsFromFeed } from './read-feed.js';
import { fetchTweetsForInterests, type SearchRead } from './search-interests.js';

export type CollectedTweets = {
  /** Null when the user has switched this source off. */
  feed: FeedRead | null;
  /**
   * Null when search outside the feed is switched off.
   */
  search: SearchRead | null;
  /**
   * What both sources gave, each tweet once, including those already cited.
   */
  pool: CollectedTweet[];
  /** Those of the pool that no digest of the last days cites. */
  fresh: CollectedTweet[];
  /** How often X has answered. */
  readsConsumed: number;
};

type CollectRequest = {
  interests: { title: string }[];
  userId: string | null;
  settings: Pick<TwitterTrendSettings, 'feedBasedScan' | 'externalSearchEnabled'>;
};

const DEDUPE_DAYS_BACK = 7;

export async function collectTweets(
  { interests, userId, settings }: CollectRequest,
  services: TrendServices,
): Promise<CollectedTweets | ScanFailure> {
  const { resolvedPaths, clock } = services;
  const feed = settings.feedBasedScan ? await fetchTweetsFromFeed(userId, services) : null;
  const search = settings.externalSearchEnabled ? await fetchTweetsForInterests(interests, services) : null;
  // The feed comes first, so a tweet found by both keeps the feed's copy, and with it a null
  // `interestTitle`.
  const pool = mergeTweets([...(feed?.tweets ?? []), ...(search?.tweets ?? [])]);
  // A feed read without an error counts as one: with three answered searches that makes 4.
  const readsConsumed = Number(Boolean(feed && !feed.diagnostic.error)) + (search?.readsConsumed.length ?? 0);
  const perInterestDiagnostics = search?.perInterestDiagnostics ?? [];
  // Also the case when both sources are switched off.
  if (pool.length === 0) {
    return failScan('no-tweets', explainNoTweets({ feed, search }), {
      readsConsumed,
      feedDiagnostic: feed?.diagnostic ?? null,
      perInterestDiagnostics,
    });
  }

  const cited = await collectRecentTweetIds(resolvedPaths, {
    daysBack: DEDUPE_DAYS_BACK,
    nowMs: clock.now(),
  });
  // The pool itself stays whole, so callers can still see what was already cited.
  const fresh = pool.filter(({ tweetId }) => !cited.has(tweetId));
  if (fresh.length > 0) return { feed, search, pool, fresh, readsConsumed };
  // The pool is not empty here, so every tweet in it is a duplicate, and both counts are its
  // length.
  return failScan(
    'all-duplicates',
    `All ${pool.length} tweets returned appeared in a digest in the last ${DEDUPE_DAYS_BACK} days. Either nothing genuinely new is trending in your interests, or your interests are narrow enough that the same tweets keep cycling.`,
    { rawTweetsCount: pool.length, skippedDuplicates: pool.length, readsConsumed, perInterestDiagnostics },
  );
}

/** Each tweet once, from where it was found first. */
function mergeTweets(tweets: CollectedTweet[]): CollectedTweet[] {
  // A `Map` keeps the order of insertion, so the merged list follows the order of the sources.
  const merged = new Map<string, CollectedTweet>();
  for (const tweet of tweets) if (!merged.has(tweet.tweetId)) merged.set(tweet.tweetId, tweet);
  return [...merged.values()];
}
