import type { DebugLog } from '#base/debug-log.js';
import { filterInSlices } from '#base/processes/work-slices.js';
import type { TwitterSync } from '#shared/imports/twitter-import.js';
import { cutText } from '#shared/texts/cut-text.js';
import {
  errorMessage,
  isRecord,
  type JsonRecord,
  listOf,
  recordOf,
  textOf,
} from '#shared/values/unknown-values.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import {
  ARCHIVE_TAG,
  collectTweetIds,
  type TweetAccount,
} from '../../../../src/backend/server/utils/importers/twitter/tweet-memory.js';
import type { RouteContext } from '../../../server/route-context.js';
import type { ReadTweets } from '../twitter-auth/connection-file.js';
import { readXAnswer, requestX } from '../twitter-auth/x-api.js';
import { readIncludes, refersTo, type TweetIncludes, tweetToMemoryEntry } from './tweet-to-memory.js';

export type TweetImportOptions = {
  account: TweetAccount & { userId: string };
  /** Asked before each page. */
  getAccessToken: () => Promise<string>;
  memoryManager: Pick<
    RouteContext['memoryManager'],
    'addMemory' | 'flushBulkImport' | 'getMemories' | 'readDeletedImports'
  >;
  /** Pages to ask for at most. X charges for each tweet on them. */
  maxBatches: number;
  /** What earlier runs have read, and need not pay for again. */
  readTweets?: ReadTweets;
  onProgress?: (current: number, total: 0, message: string) => void;
  shouldCancel?: () => boolean;
  /** Told of the number of tweets on each page. */
  onPageRead: (tweetCount: number) => void;
  debugLog: DebugLog;
};

const PAGE_SIZE = 100;
const PROGRESS_STEP = 25;
/** A page that is on its way is paid for, so a stop waits for it unless it hangs. */
const PATIENCE_AFTER_STOP_MS = 5000;
const ID = /^\d+$/;

/** The fields that a stored tweet is made of. */
const QUERY = {
  max_results: String(PAGE_SIZE),
  'tweet.fields':
    'created_at,public_metrics,entities,referenced_tweets,attachments,lang,in_reply_to_user_id,conversation_id,note_tweet',
  expansions:
    'attachments.media_keys,referenced_tweets.id,referenced_tweets.id.author_id,in_reply_to_user_id',
  'media.fields': 'type,url,preview_image_url,width,height,alt_text',
  'user.fields': 'username,name',
  exclude: 'retweets',
};

/**
 * Stores the account's own tweets that no run has read yet: those since the last one, then older ones. X gives the latest
 * 3,200. A page that fails ends the run, whose `errors` then tell why.
 */
export async function importTwitterTweets(
  options: TweetImportOptions,
): Promise<{ result: TwitterSync; readTweets?: ReadTweets }> {
  const { account, getAccessToken, memoryManager, maxBatches, onProgress, shouldCancel, debugLog } = options;
  const stored = await findKnownTweets(memoryManager).catch(() => {
    debugLog('[twitter-import] the known tweets could not be read');
    return null;
  });
  const { known, archived } = stored ?? { known: new Set<string>(), archived: new Set<string>() };
  const result: TwitterSync = { imported: 0, skippedDuplicates: 0, pagesFetched: 0, errors: [], ...account };
  // A store that has never had any gets them from the beginning.
  let readTweets = stored?.known.size === 0 ? undefined : options.readTweets;

  if (!readTweets) {
    await readDown({});
  } else {
    const { newest, oldest, since } = readTweets;
    const newer: string[] = [];
    const isWhole = await walk({ since_id: newest }, (ids) => {
      newer.push(...ids);
      return false;
    });
    if (isWhole) {
      readTweets = { ...readTweets, newest: maxOf([newest, ...newer]) };
      if (oldest) await readDown({ until_id: oldest, ...(since && { since_id: since }) });
    } else if (newer.length > 0) {
      // The next run goes on below them, down to where nothing was missing.
      readTweets = { newest: maxOf(newer), oldest: minOf(newer), since: oldest ? since : newest };
    }
  }
  return { result, readTweets };

  /** Goes on towards the first tweet, and notes after each page how far it has come. */
  async function readDown(limits: Record<string, string>): Promise<void> {
    const isWhole = await walk(limits, (ids) => {
      if (ids.length === 0) return false;
      readTweets = { newest: maxOf(ids), ...readTweets, oldest: minOf(ids) };
      // An archive holds all that is older.
      return ids.every((id) => archived.has(id));
    });
    if (isWhole && readTweets) readTweets = { newest: readTweets.newest };
  }

  /** Answers whether all pages within the limits were read and stored. `onPage` may tell that the rest is known. */
  async function walk(limits: Record<string, string>, onPage: (ids: string[]) => boolean): Promise<boolean> {
    let cursor = '';
    while (result.pagesFetched < maxBatches && !shouldCancel?.()) {
      const page = result.pagesFetched + 1;
      onProgress?.(result.imported, 0, `Fetching page ${page}…`);
      const query = { ...limits, ...(cursor && { pagination_token: cursor }) };
      const answer = await requestPage(query, page);
      if (!answer) return false;
      const { data, includes, meta } = answer;
      const tweets = listOf(data).filter(isRecord);
      options.onPageRead(tweets.length);
      result.pagesFetched += 1;
      const isStored = await storeTweets(tweets, readIncludes(includes));
      if (result.imported % PROGRESS_STEP === 0 || tweets.length < PAGE_SIZE) {
        const { imported, pagesFetched } = result;
        onProgress?.(imported, 0, `Imported ${imported} tweets so far (${pagesFetched} pages fetched)`);
      }
      if (!isStored) return false;
      const isRestKnown = onPage(tweets.map(({ id }) => textOf(id)).filter((id) => ID.test(id)));
      cursor = textOf(recordOf(meta).next_token);
      if (isRestKnown || !cursor) return true;
    }
    return false;
  }

  /** Undefined when X refuses or breaks off, which is noted: what came before counts. */
  async function requestPage(
    parameters: Record<string, string>,
    page: number,
  ): Promise<JsonRecord | undefined> {
    const query = new URLSearchParams({ ...QUERY, ...parameters });
    const stop = new AbortController();
    const look = setInterval(() => shouldCancel?.() && stop.abort(), PATIENCE_AFTER_STOP_MS);
    try {
      const accessToken = await getAccessToken();
      const response = await requestX(`/2/users/${encodeURIComponent(account.userId)}/tweets?${query}`, {
        headers: { Authorization: `Bearer ${accessToken}` },
        signal: stop.signal,
      });
      return await readXAnswer(response, (status, body) =>
        isRateLimit(status, body)
          ? describeRateLimit(response, page)
          : `HTTP ${status} on page ${page}: ${cutText(body, 300)}`,
      );
    } catch (error) {
      if (stop.signal.aborted) return undefined;
      const reason = errorMessage(error);
      // Only these come from the network itself: others tell of the account, or of what X has answered.
      const isNetworkError = error instanceof TypeError || error instanceof DOMException;
      result.errors.push(isNetworkError ? `Network error on page ${page}: ${reason}` : reason);
    } finally {
      clearInterval(look);
    }
  }

  /** Answers whether nothing failed. */
  async function storeTweets(tweets: JsonRecord[], includes: TweetIncludes): Promise<boolean> {
    const failed = result.errors.length;
    for (const tweet of tweets) {
      const id = textOf(tweet.id);
      // Other people's words, which X is asked to leave out.
      if (refersTo(tweet, 'retweeted')) continue;
      if (known.has(id)) {
        result.skippedDuplicates += 1;
        continue;
      }
      try {
        const memory = tweetToMemoryEntry(tweet, account, includes);
        await memoryManager.addMemory({ ...memory, bulkImport: true });
        known.add(id);
        result.imported += 1;
      } catch (error) {
        result.errors.push(`Tweet ${id}: ${errorMessage(error)}`);
      }
    }
    await memoryManager.flushBulkImport();
    return result.errors.length === failed;
  }
}

/** Also those that the user has deleted since, which must not come back. */
async function findKnownTweets(memoryManager: TweetImportOptions['memoryManager']) {
  const records: Pick<StoredEntry, 'tags'>[] = [
    ...(await memoryManager.getMemories({ withDeleted: true })),
    ...(await memoryManager.readDeletedImports()),
  ];
  const archived = await filterInSlices(records, ({ tags }) => tags?.includes(ARCHIVE_TAG));
  return { known: await collectTweetIds(records), archived: await collectTweetIds(archived) };
}

/** They are too long for a number. */
function maxOf(ids: readonly string[]): string {
  return ids.reduce((max, id) => (BigInt(id) > BigInt(max) ? id : max));
}

function minOf(ids: readonly string[]): string {
  return ids.reduce((min, id) => (BigInt(id) < BigInt(min) ? id : min));
}

/** A quota of the month has the same status, and is not over in some minutes. */
function isRateLimit(status: number, body: string): boolean {
  return status === 429 && !body.includes('UsageCapExceeded');
}

function describeRateLimit({ headers }: Response, page: number): string {
  const resetS = Number.parseInt(headers.get('x-rate-limit-reset') ?? '', 10) || 0;
  const waitMs = resetS * 1000 - Date.now();
  const hint = waitMs > 0 ? ` Try again in ${Math.ceil(waitMs / 60_000)} minute(s).` : '';
  return `Twitter rate limit hit on page ${page}.${hint}`;
}
