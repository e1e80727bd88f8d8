/*
 * Brings tweets into memory in two ways, from an unpacked archive and from the connected account,
 * and notes on the stored connection how it went. An archive import runs as a job; a sync does so
 * only when its caller hands one over. Afterwards the time and the count of the import are written
 * to the connection, or, for a sync that read nothing, the reason. The flag that keeps imports
 * apart is taken by `runAlone` alone: the import methods do not check it, so callers must wrap
 * them.
 */
import { isDeepStrictEqual } from 'node:util';
import type { TwitterArchiveImport, TwitterSync } from '#shared/imports/twitter-import.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { recordOf } from '#shared/values/unknown-values.js';
import { runImporter } from '../../../src/backend/server/utils/importers/run-importer.js';
import { isCutFrom, type LongPost } from '../../../src/backend/server/utils/importers/twitter/long-posts.js';
import {
  collectTweetIds,
  type TweetAccount,
} from '../../../src/backend/server/utils/importers/twitter/tweet-memory.js';
import type { RouteContext } from '../../server/route-context.js';
import type { ReadTweets } from '../../utils/feeds/twitter-auth/connection-file.js';
import type { TwitterAuth } from '../../utils/feeds/twitter-auth/twitter-auth.js';
import { importTwitterTweets } from '../../utils/feeds/twitter-import/import-twitter-tweets.js';
import { logApiUsage } from '../../utils/models/usage-log/log-api-usage.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import {
  embedNewMemories,
  type ImportJob,
  type ImportProgress,
  type ImportRun,
  runAsJob,
} from '../import-ingestion/run-as-job.js';

export type ImportRunnerContext = Pick<
  RouteContext,
  'debugLog' | 'jobHelpers' | 'memoryManager' | 'resolvedPaths' | 'usageLog'
> & { twitterAuth: TwitterAuth };

type SyncRequest = {
  account: TweetAccount & { userId: string };
  /** Pages of 100 tweets, for each of which X charges. */
  maxBatches: number;
  /** Under which the usage log counts what X charges. */
  usage: { feature: string; route: string };
};

/**
 * Both the refusal below and the reason that the automatic check gives use this text, so the two
 * read alike.
 */
export const IMPORT_IN_PROGRESS = 'Import already in progress';

/** Brings the user's tweets into memory and keeps the figures of their account. */
export function createImportRunner(context: ImportRunnerContext) {
  const { debugLog, jobHelpers, memoryManager, resolvedPaths, twitterAuth, usageLog } = context;
  // Belongs to one runner. Another call of `createImportRunner` would get a flag of its own and
  // not notice the imports of this one.
  let isRunning = false;

  /** Refuses while another import runs: neither would see the other's tweets, and both store what both bring. */
  async function runAlone<Result>(work: () => Promise<Result>): Promise<Result> {
    if (isRunning) throw new Refusal(409, IMPORT_IN_PROGRESS);
    // Set before anything is awaited, so two calls in a row cannot both get past the check above.
    isRunning = true;
    try {
      // The `await` matters: a bare `return work()` would run the `finally` block at once and
      // clear the flag while the import still goes on.
      return await work();
    } finally {
      isRunning = false;
    }
  }

  // An archive that yields nothing does not make this throw. It resolves with the reason in
  // `errors`, and the connection is then left as it was.
  async function importArchive(
    input: { archiveDir: string; profileRoot: string },
    onProgress: ImportProgress,
  ): Promise<TwitterArchiveImport> {
    const job: ImportJob<TwitterArchiveImport> = {
      type: 'import-twitter-archive',
      options: { archiveDir: input.archiveDir },
      onProgress,
      summarize: ({ imported, skippedRetweets, skippedDuplicates, mediaStaged, username, errors }) => ({
        imported,
        skippedRetweets,
        skippedDuplicates,
        mediaStaged,
        username,
        errors: errors.length,
      }),
      findFailure,
    };
    const result = await runAsJob(jobHelpers, job, async (run) => {
      // Deleted memories and deleted imports are handed over too, so the importer also learns of
      // tweets that are no longer there.
      const knownIds = await collectTweetIds([
        ...(await memoryManager.getMemories({ withDeleted: true })),
        ...(await memoryManager.readDeletedImports()),
      ]);
      const options = { baseMemoryPath: resolvedPaths.memoryPath, ...run };
      // The long posts are split off here, since they serve only the step below and belong neither
      // in the job's summary nor in the answer to the request.
      const { longPosts, ...imported } = await runImporter(
        'importTwitterArchive',
        { ...input, knownIds },
        options,
      );
      // Still part of the job's work: if this fails the job's work fails, although the importer
      // has already finished.
      await completePosts(longPosts);
      return imported;
    });
    // The tweets are there, whatever becomes of the figures.
    if (!findFailure(result))
      await noteImport(result).catch(() => debugLog('[twitter-import] the account was not updated'));
    return result;
  }

  /** Of long posts, earlier versions stored no more than the beginning that X had sent, or only the links of that. */
  async function completePosts(longPosts: ReadonlyMap<string, LongPost>): Promise<void> {
    // Spares reading the whole memory when the archive holds no long posts.
    if (longPosts.size === 0) return;
    const memories = await memoryManager.getMemories({ withDeleted: true });
    for (const { id, content, timestamp, tags, data = {} } of memories) {
      const whole = longPosts.get(tagValue(tags, 'tweet_id:') ?? '');
      if (!whole || !timestamp) continue;
      const entities = recordOf(data.entities);
      // A memory is rewritten in two cases: its text is whole but its links differ from the
      // archive's, or its text is a cut piece of the whole. Links are compared by content, because
      // two arrays built separately are never identical.
      const lacksLinks = content === whole.text && !isDeepStrictEqual(entities.urls, whole.urls);
      if (!lacksLinks && !isCutFrom(content, whole.text)) continue;
      // Only the links are exchanged; all other data and entities are carried over from the stored
      // memory.
      const completed = { ...data, entities: { ...entities, urls: whole.urls } };
      await memoryManager.replaceMemory(id, { content: whole.text, timestamp, data: completed });
    }
  }

  /** Reads the account's newest tweets. The routine of the night is no job. */
  async function syncAccount(
    { account, maxBatches, usage }: SyncRequest,
    job?: Pick<ImportJob<TwitterSync>, 'options' | 'onProgress'>,
  ): Promise<TwitterSync> {
    // Outlives the import on purpose: it starts as the stored record of what was read, is replaced
    // once the import returns, and is saved by `noteImport` at the end.
    let { readTweets } = (await twitterAuth.readAuth()) ?? {};
    const importTweets = async (run: Partial<ImportRun>) => {
      const sync = await importTwitterTweets({
        ...run,
        account,
        // Passed as a function, so whenever the import asks for a token during a long run, it gets
        // one that was renewed if need be.
        getAccessToken: async () => (await twitterAuth.refreshAccessTokenIfNeeded()).accessToken!,
        memoryManager,
        maxBatches,
        readTweets,
        debugLog,
        // The log is not awaited, so reading the next page never waits for it. The token counts
        // are zero because only the resources read are counted here.
        onPageRead(resourceCount) {
          const counts = { inputTokens: 0, outputTokens: 0, resourceCount };
          void logApiUsage(usageLog, debugLog, {
            provider: 'twitter',
            model: 'users-me-tweets',
            usage: counts,
            ...usage,
          });
        },
      });
      readTweets = sync.readTweets;
      return sync.result;
    };
    const summarize = ({ imported, skippedDuplicates, errors }: TwitterSync) => ({
      imported,
      skippedDuplicates,
      errors: errors.length,
    });
    // Without a job nothing is spread into the import, and the embedding of new memories is
    // started here, after a failure as well.
    const result = await (job
      ? runAsJob(jobHelpers, { type: 'import-twitter-sync', summarize, findFailure, ...job }, importTweets)
      : importTweets({}).finally(() => embedNewMemories(jobHelpers)));
    const problem = findFailure(result);
    if (problem) await noteProblem(problem, account.userId);
    // Otherwise it was stopped before anything had come.
    else if (result.pagesFetched > 0) await noteImport(result, { accountId: account.userId, readTweets });
    return result;
  }

  /** Leaves the figures alone when `accountId` names an account that is connected no longer. */
  async function noteImport(
    { imported, username, userId }: Pick<TwitterSync, 'imported' | 'username' | 'userId'>,
    { accountId, readTweets }: { accountId?: string; readTweets?: ReadTweets } = {},
  ): Promise<void> {
    await twitterAuth.updateAuth((connection) => {
      // Returning null skips the update. An archive import passes no `accountId` and so is never
      // held back here.
      if (accountId && accountId !== connection.userId) return null;
      // Name and id already stored win over those of the import. An archive import clears no noted
      // problem, as it says nothing about whether X answers again. With 40 tweets counted so far
      // and 2 imported, the total becomes 42.
      return {
        ...connection,
        lastSyncAt: new Date().toISOString(),
        totalImported: (connection.totalImported || 0) + imported,
        username: connection.username || username,
        userId: connection.userId || userId,
        ...(readTweets && { readTweets }),
        ...(accountId && { problem: undefined }),
      };
    });
  }

  async function noteProblem(problem: string, accountId: string): Promise<void> {
    await twitterAuth.updateAuth((connection) =>
      accountId === connection.userId ? { ...connection, problem } : null,
    );
  }

  return { isRunning: () => isRunning, runAlone, importArchive, syncAccount, noteProblem };
}

/** Why an import has brought nothing at all. It ends without an error then, and yet nobody may call it done. */
function findFailure(result: TwitterSync | TwitterArchiveImport): string | undefined {
  // Duplicates and skipped retweets count as read: an archive with 0 new tweets and 12 known ones
  // gives 12 and is no failure. For a sync a single fetched page is enough, even an empty one.
  const hasRead =
    'pagesFetched' in result
      ? result.pagesFetched > 0
      : result.imported + result.skippedRetweets + result.skippedDuplicates > 0;
  // Also undefined when nothing was read and no error was given, so callers cannot take undefined
  // as proof that something was read.
  return hasRead ? undefined : result.errors[0];
}
