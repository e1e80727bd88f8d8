/*
 * Turns the fresh tweets into finished trends with one model call and a chain of checks on its
 * answer. The answer is parsed, its trends are matched to the interests, and the cited numbers are
 * replaced by tweets; each step works on what the one before let through. A step that leaves
 * nothing ends in a failure with its own reason, so the user learns where the trends were lost.
 */
import type { NewsInterest } from '#shared/news/news.js';
import type { RejectedTrend, Trend } from '#shared/news/twitter-trends.js';
import { askForJson } from '../../../models/chat/ask-for-json.js';
import type { ChatModelServices } from '../../../models/chat/write-with-chat-model.js';
import type { CollectedTweets } from '../collect/collect-tweets.js';
import { failScan, type ScanFailure } from '../scan-failure.js';
import { filterTrendsToValidInterests, hydrateTrends, parseSynthesisResponse } from './parse-trends.js';
import { buildSynthesisPrompts, DIGEST_RESPONSE_SCHEMA } from './trend-prompt.js';

/**
 * Only `fresh` reaches the model; `pool` serves for the counts.
 */
type TrendRequest = Pick<CollectedTweets, 'pool' | 'fresh' | 'readsConsumed'> & {
  interests: NewsInterest[];
  directive: string;
};

const MAX_QUOTED_TITLES = 3;

/** Has the curator make trends of the fresh tweets. At least one, or it is a failure. */
export async function writeTrends(
  services: ChatModelServices,
  { interests, directive, pool, fresh, readsConsumed }: TrendRequest,
): Promise<{ trends: Trend[]; model: string | null } | ScanFailure> {
  // The model's numbers are positions in `fresh`, so the same unchanged array has to go to
  // `hydrateTrends` below.
  const reply = await askForJson(services, {
    ...buildSynthesisPrompts(interests, directive, fresh),
    schema: DIGEST_RESPONSE_SCHEMA,
    feature: 'twitter-trends-scan',
  });
  if ('error' in reply) {
    return failScan('synthesis-error', `Synthesis call errored: ${reply.error}.`, { readsConsumed });
  }
  const curated = parseSynthesisResponse(reply.text);
  // Null means that the answer held no list of trends. An empty list passes here and is handled
  // further down; it also arises when no entry has a usable title.
  if (!curated) {
    return failScan(
      'parse-error',
      "Synthesis call returned a response we couldn't parse. Try again or switch models.",
      { readsConsumed },
    );
  }

  // With 50 tweets in the pool and 35 fresh ones, 15 were skipped as duplicates.
  const counts = {
    rawTweetsCount: pool.length,
    freshTweetsCount: fresh.length,
    skippedDuplicates: pool.length - fresh.length,
    readsConsumed,
  };
  if (curated.length === 0) {
    return failScan(
      'empty-synthesis',
      `The curator returned zero trends from ${fresh.length} fresh tweets. The model may have decided nothing was substantive enough to surface, or the directive filtered everything out.`,
      counts,
    );
  }
  const titles = interests.map(({ title }) => title);
  const { kept, dropped } = filterTrendsToValidInterests(curated, titles);
  // One matching trend is enough to go on. The dropped ones are then not reported, as they travel
  // only with this failure.
  if (kept.length === 0) {
    return failScan('all-off-interest', explainOffInterest(dropped), { ...counts, rejectedTrends: dropped });
  }
  // Invalid numbers are passed over one by one. With 40 fresh tweets, a trend citing 3 and 41
  // keeps tweet 3, while a trend citing only 41 is dropped.
  const trends = hydrateTrends(kept, fresh);
  if (trends.length > 0) return { trends, model: reply.model };
  return failScan(
    'hydrate-error',
    'The curator returned trends but none of the tweet indices it picked were valid (out of range or empty). This is unusual — try running the scan again, or switch to a different model if it persists.',
    { readsConsumed },
  );
}

function explainOffInterest(dropped: RejectedTrend[]): string {
  const quoted = dropped.slice(0, MAX_QUOTED_TITLES).map(({ title }) => `"${title}"`);
  // Five dropped trends give three titles and "etc."; exactly three give the titles alone.
  const examples = `${quoted.join(', ')}${dropped.length > MAX_QUOTED_TITLES ? ', etc.' : ''}`;
  return `The curator returned ${dropped.length} trends but none of them matched your actual interests — they were all off-topic clusters (categories like ${examples}). Your feed today appears to be light on content relating to your specific interests, or the model is interpreting the topic too broadly. Try switching to a different model in Settings, or run again later.`;
}
