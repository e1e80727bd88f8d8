/*
 * Lists the stored tweets with search, filter and paging, serves their archived pictures and
 * deletes retweets. A listing filters and sorts first and cuts out the page afterwards, so `total`
 * counts all matches and not just those sent. Stored data is checked field by field while it is
 * turned into the answer, since its shape is not known for certain.
 */
import { Router } from 'express';
import { exists } from '#base/files/json-file.js';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import { filterInSlices } from '#base/processes/work-slices.js';
import { compareTexts } from '#base/text/compare-texts.js';
import type { IngestedTweet, IngestedTweets, TweetKind } from '#shared/imports/imported-tweets.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { createPhraseFilter } from '#shared/texts/folded-pattern.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { findTweetMedia } from '../../../src/backend/server/utils/importers/twitter/archived-media.js';
import type { RouteContext } from '../../server/route-context.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { sendFile, WITHOUT_SCRIPTS } from '../../utils/system/http/send-file.js';
import { requireMemoryStore } from './require-memory-store.js';

/**
 * `satisfies` checks the names against `TweetKind`, while the wider type lets `includes` take any
 * text from a query.
 */
const KINDS: readonly string[] = ['original', 'reply', 'quote', 'retweet'] satisfies TweetKind[];
const DEFAULT_LIMIT = 50;
const MAX_LIMIT = 200;

/** Shows the imported tweets again, and deletes those that were other people's words. */
export function createTweetRoutes({
  memoryManager,
  getProfileDir,
}: Pick<RouteContext, 'memoryManager' | 'getProfileDir'>) {
  const router = Router();

  router.get('/imports/twitter/tweets', async ({ query }, res) => {
    requireMemoryStore(memoryManager);
    // A missing, unreadable or zero limit becomes 50, -5 becomes 1 and 500 becomes 200.
    const limit = Math.min(MAX_LIMIT, Math.max(1, readInteger(query.limit) || DEFAULT_LIMIT));
    const offset = Math.max(0, readInteger(query.offset));
    const found = await findTweets(textOf(query.q), textOf(query.kind));
    const tweets = found.slice(offset, offset + limit).map(describeTweet);
    res.json({ tweets, total: found.length, limit, offset } satisfies IngestedTweets);
  });

  router.get('/imports/twitter/picture', async ({ query }, res) => {
    const name = textOf(query.name);
    // The name comes from the query, so it is resolved against the media folder. One that does not
    // resolve there gets the same 404 as a picture that does not exist.
    const file = resolveWithinRoot(findTweetMedia(getProfileDir()), name);
    if (!name || !file.ok || !(await exists(file.path))) throw new Refusal(404, 'Picture not found');
    await sendFile(res.set(WITHOUT_SCRIPTS), file.path);
  });

  async function findTweets(searched: string, askedKind: string): Promise<StoredEntry[]> {
    const isIn = createPhraseFilter(searched.trim());
    const kind = askedKind.trim().toLowerCase();
    // An unknown kind gives null and thereby lists tweets of all kinds instead of none.
    const kindTag = KINDS.includes(kind) ? `tweet_kind:${kind}` : null;
    const tweets = await filterInSlices(
      await memoryManager.getMemories(),
      (entry) =>
        Boolean(entry.tags?.includes('source:twitter')) &&
        (!kindTag || entry.tags!.includes(kindTag)) &&
        isIn(entry.content),
      { pauseMs: 0 },
    );
    // The arguments are swapped to put the newest first. Tweets without a timestamp come last.
    return tweets.sort((a, b) => compareTexts(b.timestamp ?? '', a.timestamp ?? ''));
  }

  router.post('/imports/twitter/purge-retweets', async (_req, res) => {
    requireMemoryStore(memoryManager);
    // Goes by the kind tag alone and, unlike the listing, does not ask for the source tag.
    const retweets = await filterInSlices(await memoryManager.getMemories(), ({ tags }) =>
      tags?.includes('tweet_kind:retweet'),
    );
    const deleted =
      retweets.length > 0 ? await memoryManager.deleteEntriesBatch(retweets.map(({ id }) => id)) : 0;
    res.json({ deleted });
  });

  return router;
}

/**
 * Prefers what the importer stored as data, then the tags, then a default: without a kind tag a
 * tweet counts as original. Media and links are null when no list was stored, which differs from
 * an empty list.
 */
function describeTweet({ id, content, timestamp, tags, data = {} }: StoredEntry): IngestedTweet {
  const { urls } = recordOf(data.entities);
  return {
    id: textOf(data.tweetId) || id,
    text: content,
    timestamp: timestamp ?? null,
    kind: (tagValue(tags, 'tweet_kind:') as TweetKind | undefined) ?? 'original',
    username: textOf(data.twitterUsername) || tagValue(tags, 'twitter_user:') || null,
    // Both as an importer has stored them.
    publicMetrics: (data.publicMetrics as IngestedTweet['publicMetrics']) ?? null,
    media: Array.isArray(data.media) ? data.media : null,
    urls: Array.isArray(urls) ? listOf(urls).map(recordOf).map(describeUrl) : null,
  };
}

/**
 * The positions are tested by type, because `start || null` would lose a link that begins at 0.
 */
function describeUrl({ url, expanded_url, display_url, start, end }: Record<string, unknown>) {
  return {
    url: textOf(url),
    expandedUrl: textOf(expanded_url) || null,
    displayUrl: textOf(display_url) || null,
    start: typeof start === 'number' ? start : null,
    end: typeof end === 'number' ? end : null,
  };
}

/**
 * Reads leading digits, so '12abc' gives 12. Anything unreadable gives 0, which the limit takes as
 * not given and the offset as the beginning.
 */
function readInteger(value: unknown): number {
  return Number.parseInt(textOf(value), 10) || 0;
}
