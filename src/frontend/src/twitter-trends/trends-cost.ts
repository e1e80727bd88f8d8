/** What of the settings of a scan decides on its cost. */
export type ScanExtent = {
  selectedInterestCount: number;
  /** Reads the home feed. */
  feedBasedScan: boolean;
  /** Searches once for each selected interest. */
  externalSearchEnabled: boolean;
};

const USD_PER_TWEET = 0.005;
const FEED_TWEETS = 100;
const SEARCH_TWEETS = 20;

/** The most that one scan can cost, in US dollars: X bills each tweet that it returns. */
export function estimateTrendScanCost(extent: ScanExtent) {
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
