/*
 * Puts a question to X in the user's name, books what it cost, and turns a failed read into a
 * diagnostic with zero counts.
 */
import type { ReadDiagnostic } from '#shared/news/twitter-trends.js';
import { errorMessage, type JsonRecord } from '#shared/values/unknown-values.js';
import { logApiUsage } from '../../../models/usage-log/log-api-usage.js';
import { XApiError } from '../../twitter-auth/x-api.js';
import type { TrendServices } from '../trend-services.js';
import { listTweets } from './collected-tweet.js';

/**
 * `path` goes without the version and without a query, since both are added on the way:
 * `/tweets/search/recent` becomes `/2/tweets/search/recent?…`.
 */
type XQuestion = {
  path: string;
  query: Record<string, string>;
  /** What the usage log books the call under. X charges for each tweet that it gives. */
  model: 'timeline-reverse-chronological' | 'search-recent';
};

export async function askX(
  { path, query, model }: XQuestion,
  { twitterAuth, usageLog, debugLog }: Pick<TrendServices, 'twitterAuth' | 'usageLog' | 'debugLog'>,
): Promise<JsonRecord> {
  const answer = await twitterAuth.callTwitterApi(`${path}?${new URLSearchParams(query)}`);
  // Reached only when X has answered, as a refusal throws above. The answer does not wait for the
  // booking.
  void logApiUsage(usageLog, debugLog, {
    provider: 'twitter',
    model,
    usage: { inputTokens: 0, outputTokens: 0, resourceCount: listTweets(answer).length },
    route: '/api/twitter-trends/scan',
    feature: 'twitter-trends-scan',
  });
  return answer;
}

/**
 * Only a refusal by X has a status; after a network failure it is null.
 */
export function describeFailedRead(error: unknown): ReadDiagnostic {
  return {
    returned: 0,
    metaResultCount: 0,
    filteredOut: 0,
    selected: 0,
    error: errorMessage(error),
    status: error instanceof XApiError ? error.status : null,
  };
}
