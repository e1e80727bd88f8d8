import type { InterestDiagnostic } from '#shared/news/twitter-trends.js';
import { isStopped } from '#shared/values/is-stopped.js';
import { searchByTurns } from '../../../profile/interests/search-by-turns.js';
import { redactContacts } from '../../../tools/web-search/search-request.js';
import type { TrendServices } from '../trend-services.js';
import { askX, describeFailedRead } from './ask-x.js';
import {
  type CollectedTweet,
  countTweets,
  createTweetReader,
  engagementScore,
  INCLUDED_FIELDS,
  listTweets,
} from './collected-tweet.js';

export type SearchRead = {
  tweets: CollectedTweet[];
  /** The titles of the interests whose search was answered. */
  readsConsumed: string[];
  perInterestDiagnostics: InterestDiagnostic[];
};

const MAX_TWEETS_PER_INTEREST = 20;
const TOP_TWEETS_PER_INTEREST = 8;
/** A tweet needs one of them. */
export const MIN_LIKES_FOR_INCLUSION = 2;
export const MIN_RETWEETS_FOR_INCLUSION = 1;
/** Bounds the prompt. Once it is reached, the other interests cost no search and wait for the next scan. */
const RAW_TWEETS_HARD_CAP = 60;
const QUERY_FILLER_TOKENS = new Set(
  'and or the a an of in on at to for with as by is are was were &'.split(' '),
);

/** One search for each interest, one after the other. One that fails costs only its own tweets. */
export async function fetchTweetsForInterests(
  interests: { title: string }[],
  services: TrendServices,
): Promise<SearchRead> {
  const tweets: CollectedTweet[] = [];
  const readsConsumed: string[] = [];
  const perInterestDiagnostics: InterestDiagnostic[] = [];
  const isEnough = () => tweets.length >= RAW_TWEETS_HARD_CAP;
  const { resolvedPaths, settingsManager } = services;
  await searchByTurns({ resolvedPaths, scan: 'trends', interests, isEnough, search });
  return { tweets: tweets.slice(0, RAW_TWEETS_HARD_CAP), readsConsumed, perInterestDiagnostics };

  async function search({ title: interest }: { title: string }): Promise<boolean> {
    const query = buildTweetQuery(redactContacts(interest, settingsManager.getSettings()));
    try {
      const answer = await askX(
        {
          path: '/tweets/search/recent',
          query: {
            query,
            max_results: String(MAX_TWEETS_PER_INTEREST),
            'tweet.fields': 'public_metrics,created_at,author_id,lang,referenced_tweets,attachments',
            ...INCLUDED_FIELDS,
            sort_order: 'relevancy',
          },
          model: 'search-recent',
        },
        services,
      );
      readsConsumed.push(interest);
      const found = listTweets(answer).map(
        createTweetReader(answer, { sourceType: 'search', interestTitle: interest }),
      );
      const noticed = found.filter(
        ({ likes, retweets }) => likes >= MIN_LIKES_FOR_INCLUSION || retweets >= MIN_RETWEETS_FOR_INCLUSION,
      );
      const best = noticed
        .sort((a, b) => engagementScore(b) - engagementScore(a))
        .slice(0, TOP_TWEETS_PER_INTEREST);
      tweets.push(...best);
      perInterestDiagnostics.push({
        interest,
        query,
        returned: found.length,
        metaResultCount: countTweets(answer),
        filteredOut: found.length - noticed.length,
        selected: best.length,
      });
      return true;
    } catch (error) {
      if (isStopped(error)) throw error;
      services.debugLog('[twitter-trends] search failed');
      perInterestDiagnostics.push({ interest, query, ...describeFailedRead(error) });
      return false;
    }
  }
}

/**
 * The words of a title, which X then looks for in any order: people rarely write it as it stands. A colon or a bracket
 * would have X refuse the search.
 */
export function buildTweetQuery(title: string): string {
  const words = title
    .replaceAll(/[",:()[\]]/g, ' ')
    .split(/\s+/)
    .filter((word) => word && !QUERY_FILLER_TOKENS.has(word.toLowerCase()));
  return `${words.length > 0 ? words.join(' ') : title} -is:retweet lang:en`;
}
