import type { ScanExtent } from '#shared/news/twitter-trends.js';

/** What decides on the cost of a scan. */
export type CostlyExtent = Pick<
  ScanExtent,
  'selectedInterestCount' | 'feedBasedScan' | 'externalSearchEnabled'
>;

const USD_PER_TWEET = 0.005;
const FEED_TWEETS = 100;
const SEARCH_TWEETS = 20;

/** The most that one scan can cost, in US dollars: X bills each tweet that it returns. */
export function estimateTrendScanCost(extent: CostlyExtent) {
  const feedMax = extent.feedBasedScan ? FEED_TWEETS * USD_PER_TWEET : 0;
  const searchMax = extent.externalSearchEnabled
    ? extent.selectedInterestCount * SEARCH_TWEETS * USD_PER_TWEET
    : 0;
  return { feedMax, searchMax, totalMax: feedMax + searchMax };
}

export function formatTrendsCost(usd: number): string {
  if (usd === 0) return '$0';
  return usd < 0.01 ? '<$0.01' : `$${usd.toFixed(2)}`;
}
