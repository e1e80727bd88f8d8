import { createWorkSlices } from '#base/processes/work-slices.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { StoredEntry } from '#store/records/memory-entry.js';

export const TWEET_TYPE = 'imported_twitter_memory';

/** One tweet of the user's, as both importers store it. */
export type TweetMemory = {
  timestamp: string;
  type: typeof TWEET_TYPE;
  content: string;
  tags: string[];
  /** These two choose the file and are not kept. */
  conversationId: string;
  conversationTitle: string;
  data: JsonRecord;
};

export type TweetAccount = { username: string | null; userId: string | null };

/** On each tweet that came out of an archive. */
export const ARCHIVE_TAG = 'source:twitter-archive';

/** By this tag an importer knows what it, or the other one, has brought before. */
const ID_TAG = 'tweet_id:';

/** In groups, which the importers put in an order of their own. */
export function writeTweetTags(
  tweet: { id: string; lang: string; kinds: readonly string[] },
  { username, userId }: TweetAccount,
) {
  return {
    tweet: [`${ID_TAG}${tweet.id}`, `tweet_lang:${tweet.lang || 'und'}`],
    kinds: tweet.kinds.map((kind) => `tweet_kind:${kind}`),
    account: [
      ...(username ? [`twitter_user:${username}`] : []),
      ...(userId ? [`twitter_user_id:${userId}`] : []),
    ],
  };
}

export function titleOf({ username }: TweetAccount): string {
  return username ? `@${username} tweet` : 'Twitter tweet';
}

export function timelineOf({ userId }: TweetAccount): string {
  return `twitter-${userId || 'unknown'}-timeline`;
}

/** Without the fields that say nothing. */
export function keepFilled(data: JsonRecord): JsonRecord {
  return Object.fromEntries(
    Object.entries(data).filter(([, value]) => value !== null && value !== undefined),
  );
}

/** The ids of all tweets among the memories, or among the marks of deleted ones. */
export async function collectTweetIds(memories: readonly Pick<StoredEntry, 'tags'>[]): Promise<Set<string>> {
  const ids = new Set<string>();
  const slices = createWorkSlices();
  for (const { tags = [] } of memories) {
    if (slices.isOver()) await slices.next();
    for (const tag of tags) if (tag.startsWith(ID_TAG)) ids.add(tag.slice(ID_TAG.length));
  }
  return ids;
}
