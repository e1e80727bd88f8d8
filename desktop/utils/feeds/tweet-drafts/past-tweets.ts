import { filterInSlices } from '#base/processes/work-slices.js';
import type { TweetKind } from '#shared/imports/imported-tweets.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import type { RouteContext } from '../../../server/route-context.js';
import { readSeedPhoto, type SeedPhoto } from './seed-photo.js';

type Memories = Pick<RouteContext['memoryManager'], 'getMemories'>;

/** One of the user's own tweets, which a new one may start from. */
export type SeedTweet = {
  text: string;
  timestamp: string | null;
  tweetId: string | null;
  username: string | null;
  media: SeedPhoto | null;
  /** What the user reacted to. */
  quotedTweet: {
    tweetId: string | null;
    text: string;
    authorUsername: string | null;
    authorName: string | null;
  } | null;
};

const SHORTEST_SEED = 30;

/** The user's imported tweets of these kinds. What is shorter was only a picture or a link. */
export function findPastTweets(
  entries: readonly StoredEntry[],
  { kinds, minLength }: { kinds: TweetKind[]; minLength: number },
): Promise<StoredEntry[]> {
  const kindTags = kinds.map((kind) => `tweet_kind:${kind}`);
  return filterInSlices(
    entries,
    (entry) =>
      entry.type === 'imported_twitter_memory' &&
      Boolean(entry.tags?.includes('source:twitter')) &&
      kindTags.some((tag) => entry.tags!.includes(tag)) &&
      entry.content.trim().length >= minLength,
  );
}

/** One at random, of how many. Replies and retweets say little without what they belong to. */
export async function pickSeedTweet(
  memoryManager: Memories,
  { profileRoot, random }: { profileRoot: string; random: () => number },
): Promise<{ tweet: SeedTweet; candidateCount: number } | { tweet: null }> {
  const candidates = await findPastTweets(await memoryManager.getMemories(), {
    kinds: ['original', 'quote'],
    minLength: SHORTEST_SEED,
  });
  const picked = candidates[Math.floor(random() * candidates.length)];
  if (!picked) return { tweet: null };
  const { content, timestamp, tags, data = {} } = picked;
  const tweet: SeedTweet = {
    text: content.trim(),
    timestamp: timestamp ?? null,
    tweetId: tagValue(tags, 'tweet_id:') || null,
    username: textOf(data.twitterUsername) || tagValue(tags, 'twitter_user:') || null,
    media: await readSeedPhoto(data.media, profileRoot),
    quotedTweet: describeQuotedTweet(data.quotedTweet),
  };
  return { tweet, candidateCount: candidates.length };
}

function describeQuotedTweet(value: unknown): SeedTweet['quotedTweet'] {
  const { tweetId, text, authorUsername, authorName } = recordOf(value);
  if (!textOf(text).trim()) return null;
  return {
    tweetId: textOf(tweetId) || null,
    text: textOf(text).trim(),
    authorUsername: textOf(authorUsername) || null,
    authorName: textOf(authorName) || null,
  };
}
