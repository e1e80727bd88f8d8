import { filterInSlices } from '#base/processes/work-slices.js';
import type { TweetKind } from '#shared/imports/imported-tweets.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import type { RouteContext } from '../../../server/route-context.js';
import { type AccountTweets, findAccountTweets, readAuthor } from './account-tweets.js';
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

type Wanted = {
  kinds: TweetKind[];
  minLength: number;
  /** As the user has entered it for the account that they draft for. */
  handle: string;
};

/** The tweets of that account that are of these kinds. What is shorter was only a picture or a link. */
export async function findPastTweets(
  entries: readonly StoredEntry[],
  { kinds, minLength, handle }: Wanted,
): Promise<AccountTweets> {
  const kindTags = kinds.map((kind) => `tweet_kind:${kind}`);
  const { tweets, otherAccounts } = await findAccountTweets(entries, handle);
  const wanted = await filterInSlices(
    tweets,
    ({ tags, content }) => kindTags.some((tag) => tags?.includes(tag)) && content.trim().length >= minLength,
  );
  return { tweets: wanted, otherAccounts };
}

/** One at random, of how many. Replies and retweets say little without what they belong to. */
export async function pickSeedTweet(
  memoryManager: Memories,
  { handle, profileRoot, random }: { handle: string; profileRoot: string; random: () => number },
): Promise<{ tweet: SeedTweet; candidateCount: number } | { tweet: null }> {
  const { tweets: candidates } = await findPastTweets(await memoryManager.getMemories(), {
    kinds: ['original', 'quote'],
    minLength: SHORTEST_SEED,
    handle,
  });
  const picked = candidates[Math.floor(random() * candidates.length)];
  if (!picked) return { tweet: null };
  const { content, timestamp, tags, data = {} } = picked;
  const tweet: SeedTweet = {
    text: content.trim(),
    timestamp: timestamp ?? null,
    tweetId: tagValue(tags, 'tweet_id:') || null,
    username: readAuthor(picked),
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
