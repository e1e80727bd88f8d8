/*
 * Reads one page of the user's home timeline and turns it into collected tweets, with a diagnostic
 * that counts what came and what was left out. The answer is listed first, then filtered by
 * language, then mapped by a reader that is built from the same answer. A failed read still
 * resolves, with no tweets and the error described in the diagnostic.
 */
import type { FeedDiagnostic } from '#shared/news/twitter-trends.js';
import { isStopped } from '#shared/values/is-stopped.js';
import type { TrendServices } from '../trend-services.js';
import { askX, describeFailedRead } from './ask-x.js';
import {
  type CollectedTweet,
  countTweets,
  createTweetReader,
  INCLUDED_FIELDS,
  listTweets,
} from './collected-tweet.js';

export type FeedRead = { tweets: CollectedTweet[]; diagnostic: FeedDiagnostic };

const FEED_MAX_RESULTS = 100;

/** The newest tweets of the user's home timeline, in its order. Rejects only when the user has stopped the scan. */
export async function fetchTweetsFromFeed(
  userId: string | null | undefined,
  services: TrendServices,
): Promise<FeedRead> {
  try {
    // Thrown inside the try, so a missing id ends as a failed read in the diagnostic and not as a
    // rejection.
    if (!userId) {
      throw new Error('No Twitter user id on the auth blob — disconnect + reconnect to repopulate.');
    }
    const answer = await askX(
      {
        path: `/users/${encodeURIComponent(userId)}/timelines/reverse_chronological`,
        query: {
          max_results: String(FEED_MAX_RESULTS),
          'tweet.fields':
            'public_metrics,created_at,author_id,lang,referenced_tweets,in_reply_to_user_id,attachments',
          ...INCLUDED_FIELDS,
          exclude: 'retweets,replies',
        },
        model: 'timeline-reverse-chronological',
      },
      services,
    );
    const found = listTweets(answer);
    const readTweet = createTweetReader(answer, { sourceType: 'feed', interestTitle: null });
    // A tweet without a language stays; one marked with another than "en" goes. Of 100 found with
    // 30 marked "ja", 70 are selected and filteredOut is 30.
    const tweets = found.filter(({ lang }) => !lang || lang === 'en').map(readTweet);
    const diagnostic: FeedDiagnostic = {
      source: 'feed',
      returned: found.length,
      metaResultCount: countTweets(answer),
      filteredOut: found.length - tweets.length,
      selected: tweets.length,
    };
    return { tweets, diagnostic };
  } catch (error) {
    if (isStopped(error)) throw error;
    services.debugLog('[twitter-trends] feed not read');
    return { tweets: [], diagnostic: { source: 'feed', ...describeFailedRead(error) } };
  }
}
