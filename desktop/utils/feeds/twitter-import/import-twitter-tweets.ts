import type { DebugLog } from '../../../../src/backend/base/debug-log.js';
import {
  collectTweetIds,
  type TweetAccount,
} from '../../../../src/backend/server/utils/importers/twitter/tweet-memory.js';
import { cutText } from '../../../../src/shared/cut-text.js';
import type { TwitterSync } from '../../../../src/shared/twitter-import.js';
import { errorMessage, isRecord, listOf, recordOf, textOf } from '../../../../src/shared/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';
import { requestX } from '../twitter-auth/x-api.js';
import { readIncludes, refersTo, type TweetIncludes, tweetToMemoryEntry } from './tweet-to-memory.js';

export type TweetImportOptions = {
  account: TweetAccount & { userId: string };
  /** Asked before each page. */
  getAccessToken: () => Promise<string>;
  memoryManager: Pick<RouteContext['memoryManager'], 'addMemory' | 'flushBulkImport' | 'getMemories'>;
  /** Pages to ask for at most. X charges for each tweet on them, also for known ones. */
  maxBatches: number;
  onProgress?: (current: number, total: 0, message: string) => void;
  /** Asked before each page. */
  shouldCancel?: () => boolean;
  /** Told of the number of tweets on each page. */
  onPageRead: (tweetCount: number) => void;
  debugLog: DebugLog;
};

const PAGE_SIZE = 100;
const PROGRESS_STEP = 25;

/** The fields that a stored tweet is made of. */
const QUERY = {
  max_results: String(PAGE_SIZE),
  'tweet.fields':
    'created_at,public_metrics,entities,referenced_tweets,attachments,lang,in_reply_to_user_id,conversation_id',
  expansions:
    'attachments.media_keys,referenced_tweets.id,referenced_tweets.id.author_id,in_reply_to_user_id',
  'media.fields': 'type,url,preview_image_url,width,height,alt_text',
  'user.fields': 'username,name',
  exclude: 'retweets',
};

/**
 * Stores what is new of the account's own tweets, newest first. X gives the latest 3,200. A page that fails ends the run,
 * whose `errors` then tell why; what was stored until then is known to the next one.
 */
export async function importTwitterTweets(options: TweetImportOptions): Promise<TwitterSync> {
  const { account, getAccessToken, memoryManager, maxBatches, onProgress, shouldCancel, debugLog } = options;
  const known = await memoryManager
    .getMemories()
    .then(collectTweetIds)
    .catch(() => {
      debugLog('[twitter-import] the known tweets could not be read');
      return new Set<string>();
    });
  const result: TwitterSync = { imported: 0, skippedDuplicates: 0, pagesFetched: 0, errors: [], ...account };
  let cursor = '';

  for (let page = 1; page <= maxBatches && !shouldCancel?.(); page++) {
    const accessToken = await getAccessToken();
    onProgress?.(result.imported, 0, `Fetching page ${page}…`);
    const response = await requestPage(accessToken, page);
    if (!response) break;
    const { data, includes, meta } = recordOf(await response.json());
    const tweets = listOf(data);
    options.onPageRead(tweets.length);
    result.pagesFetched += 1;
    await storeTweets(tweets, readIncludes(includes));
    if (result.imported % PROGRESS_STEP === 0 || tweets.length < PAGE_SIZE) {
      const { imported, pagesFetched } = result;
      onProgress?.(imported, 0, `Imported ${imported} tweets so far (${pagesFetched} pages fetched)`);
    }
    cursor = textOf(recordOf(meta).next_token);
    if (!cursor) break;
  }
  return result;

  /** Undefined when X refuses, which is noted. */
  async function requestPage(accessToken: string, page: number): Promise<Response | undefined> {
    const query = new URLSearchParams({ ...QUERY, ...(cursor && { pagination_token: cursor }) });
    try {
      const response = await requestX(`/2/users/${encodeURIComponent(account.userId)}/tweets?${query}`, {
        headers: { Authorization: `Bearer ${accessToken}` },
      });
      if (response.ok) return response;
      result.errors.push(await describeRefusal(response, page));
    } catch (error) {
      result.errors.push(`Network error on page ${page}: ${errorMessage(error)}`);
    }
  }

  async function storeTweets(tweets: unknown[], includes: TweetIncludes): Promise<void> {
    for (const tweet of tweets.filter(isRecord)) {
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
  }
}

async function describeRefusal(response: Response, page: number): Promise<string> {
  if (response.status !== 429) {
    const body = await response.text().catch(() => '');
    return `HTTP ${response.status} on page ${page}: ${cutText(body, 300)}`;
  }
  await response.body?.cancel();
  const resetS = Number.parseInt(response.headers.get('x-rate-limit-reset') ?? '', 10) || 0;
  const waitMs = resetS * 1000 - Date.now();
  const hint = waitMs > 0 ? ` Try again in ${Math.ceil(waitMs / 60_000)} minute(s).` : '';
  return `Twitter rate limit hit on page ${page}.${hint}`;
}
