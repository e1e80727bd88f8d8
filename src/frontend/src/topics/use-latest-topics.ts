/*
 * Loads the newest news digest and the newest trend digest side by side and turns their entries
 * into seed topics.
 */
import { useAnswer } from '#lib/server/use-answer.js';
import type { NewsDigest, NewsDigestList } from '#shared/news/news.js';
import type { TrendDigest, TrendDigestSummary } from '#shared/news/twitter-trends.js';
import { newsStoryToTopic, trendToTopic } from './seed-topic.js';

/** What the newest digests tell. One that cannot be read gives none, and the other still does. */
export function useLatestTopics() {
  const news = useNewest<NewsDigestList['digests'][number], NewsDigest>(
    '/api/news/digests',
    ({ date }) => date,
  );
  const trends = useNewest<TrendDigestSummary, TrendDigest>(
    '/api/twitter-trends/digests',
    ({ identifier }) => identifier,
  );
  return {
    isLoading: news.isLoading || trends.isLoading,
    news: { date: news.digest?.date, topics: (news.digest?.stories ?? []).map(newsStoryToTopic) },
    trends: { date: trends.digest?.date, topics: (trends.digest?.trends ?? []).map(trendToTopic) },
  };
}

/**
 * Works in two steps: the list of summaries comes first, then the full digest of its first entry.
 * This relies on the server listing the newest first. keyOf names the part of the summary that
 * addresses a digest, as the two kinds differ in it.
 */
function useNewest<Summary, Digest>(path: string, keyOf: (summary: Summary) => string) {
  const list = useAnswer<{ digests: Summary[] }>(path);
  const [newest] = list.data?.digests ?? [];
  // While there is no summary there is no digest to ask for, so the path is null.
  const digest = useAnswer<{ digest: Digest }>(
    newest ? `${path}/${encodeURIComponent(keyOf(newest))}` : null,
  );
  return { digest: digest.data?.digest, isLoading: list.isLoading || digest.isLoading };
}
