import { randomUUID } from 'node:crypto';
import type { SourceFile } from '#base/archives/file-source.js';
import type { TwitterArchiveImport } from '#shared/imports/twitter-import.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { getMemoryFilePath } from '#store/shards/shard-path.js';
import type { ImporterOptions } from '../importer-contract.js';
import { openTwitterArchive, readAccount, readArchiveList } from './archive-files.js';
import { findTweetMedia, stageMedia } from './archived-media.js';
import { type LongPost, readLongPosts } from './long-posts.js';
import { archiveTweetToMemoryEntry, readArchivedTweet, textOfTweet } from './read-archived-tweet.js';
import { TWEET_TYPE, type TweetAccount, type TweetMemory, timelineOf, titleOf } from './tweet-memory.js';

type TwitterArchiveInput = {
  /** The unpacked archive, with the folder `data` in it. */
  archiveDir: string;
  /** The profile's own folder, where copies of pictures and videos are kept. */
  profileRoot: string;
  /** What an earlier import has brought. */
  knownIds: ReadonlySet<string>;
};

const PROGRESS_STEP = 100;

/** Some posts may be known by their beginning alone: the whole ones come by the ids of their tweets. */
type WithLongPosts = { longPosts: Map<string, LongPost> };

/** Stores all tweets of an X archive that are the user's own words. */
export async function importTwitterArchive(
  { archiveDir, profileRoot, knownIds }: TwitterArchiveInput,
  { baseMemoryPath, store, onProgress, shouldCancel }: ImporterOptions,
): Promise<TwitterArchiveImport & WithLongPosts> {
  const archive = await openTwitterArchive(archiveDir);
  const account = await readAccount(archive);
  const findWhole = await readLongPosts(archive);
  const mediaFolder = findTweetMedia(profileRoot);
  const known = new Set(knownIds);
  const waiting: TweetMemory[] = [];
  const result: TwitterArchiveImport & WithLongPosts = {
    imported: 0,
    skippedRetweets: 0,
    skippedDuplicates: 0,
    mediaStaged: 0,
    errors: [],
    ...account,
    cancelled: false,
    longPosts: new Map(),
  };
  const { files, total } = await survey(archive.tweetFiles, result.errors);
  onProgress?.(0, total, `Starting import of ${total.toLocaleString()} tweets…`);

  let seen = 0;
  for await (const entry of readAll(files)) {
    result.cancelled = shouldCancel?.() ?? false;
    if (result.cancelled) break;
    seen += 1;
    await takeIn(entry);
    if (seen % PROGRESS_STEP === 0 || seen === total) {
      await storeWaiting();
      onProgress?.(seen, total, describeProgress(result));
    }
  }
  await storeWaiting();
  await store.flush();
  return result;

  async function takeIn(entry: unknown): Promise<void> {
    const tweet = readArchivedTweet(entry);
    if (!tweet) return;
    const id = tweet.id_str;
    const text = textOfTweet(tweet);
    // Nothing else tells a retweet: the field of that name is false on them too.
    if (text.startsWith('RT @')) {
      result.skippedRetweets += 1;
      return;
    }
    const whole = findWhole(text, String(tweet.created_at));
    if (known.has(id)) {
      if (whole) result.longPosts.set(id, whole);
      result.skippedDuplicates += 1;
      return;
    }
    try {
      const staged = await stageMedia(archive.mediaFiles.get(id) ?? [], mediaFolder);
      result.mediaStaged += staged.length;
      waiting.push(archiveTweetToMemoryEntry(tweet, account, { whole, staged }));
      known.add(id);
    } catch (error) {
      noteFailure(id, error);
    }
  }

  /** Many at once, as each write costs about the same. */
  async function storeWaiting(): Promise<void> {
    const tweets = waiting.splice(0);
    if (tweets.length === 0) return;
    try {
      await store.append(findFile(account, baseMemoryPath), tweets.map(toEntry));
      result.imported += tweets.length;
    } catch (error) {
      for (const { data } of tweets) noteFailure(data.tweetId, error);
    }
  }

  function noteFailure(id: unknown, error: unknown): void {
    result.errors.push(`Tweet ${id}: ${errorMessage(error)}`);
  }
}

function toEntry({ conversationId: _id, conversationTitle: _title, ...memory }: TweetMemory): StoredEntry {
  return { id: randomUUID(), ...memory, schemaVersion: 1 };
}

/** All tweets of an account share one, those from X itself too. */
function findFile(account: TweetAccount, baseMemoryPath: string): string {
  const context = { source: 'twitter', id: timelineOf(account), title: titleOf(account) };
  return getMemoryFilePath(undefined, new Date(), TWEET_TYPE, [], undefined, baseMemoryPath, context);
}

/** Reads each file once, to count its entries and to leave out those that are damaged. */
async function survey(tweetFiles: readonly SourceFile[], errors: string[]) {
  const files: SourceFile[] = [];
  let total = 0;
  for (const file of tweetFiles) {
    try {
      let count = 0;
      for await (const _ of readArchiveList(file)) count += 1;
      total += count;
      files.push(file);
    } catch (error) {
      errors.push(`Parse ${file.path}: ${errorMessage(error)}`);
    }
  }
  return { files, total };
}

async function* readAll(files: readonly SourceFile[]): AsyncGenerator<unknown> {
  for (const file of files) yield* readArchiveList(file);
}

function describeProgress({ imported, skippedRetweets, skippedDuplicates }: TwitterArchiveImport): string {
  const [stored, retweets, known] = [imported, skippedRetweets, skippedDuplicates].map((count) =>
    count.toLocaleString(),
  );
  return `Imported ${stored} · skipped ${retweets} RT, ${known} dupes`;
}
