/*
 * Answers the requests that start an import: from an archive folder, from the account on demand,
 * or through a check that may start one by itself. All of them use one runner, so a second import
 * is refused while the first goes on. The two requested imports send their steps to a progress
 * stream and answer with the result. The check answers with its decision while the import is still
 * running; how that went can be read from the stored connection.
 */
import { existsSync } from 'node:fs';
import { type Request, Router } from 'express';
import { expandTilde } from '#base/paths/short-path.js';
import type {
  TwitterArchiveImport,
  TwitterAutoImportCheck,
  TwitterSync,
} from '#shared/imports/twitter-import.js';
import { errorMessage, recordOf, textOf } from '#shared/values/unknown-values.js';
import { holdsTweets } from '../../../src/backend/server/utils/importers/twitter/archive-files.js';
import type { RouteContext } from '../../server/route-context.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { ImportProgress } from '../import-ingestion/run-as-job.js';
import { createImportRunner, IMPORT_IN_PROGRESS, type ImportRunnerContext } from './import-runner.js';
import { createProgressStream } from './progress-stream.js';
import { requireMemoryStore } from './require-memory-store.js';

export type TwitterImportRoutesContext = ImportRunnerContext &
  Pick<RouteContext, 'getProfileDir' | 'settingsManager'>;

/**
 * With 100 tweets to a page, a sync reads up to 5,000 tweets unless told otherwise, 10,000 at
 * most, and 1,000 when it starts by itself.
 */
const DEFAULT_PAGES = 50;
const MAX_PAGES = 100;
const NIGHTLY_PAGES = 10;

/** Imports the user's tweets from an unpacked archive or from their account, at their wish or by itself. */
export function createTwitterImportRunRoutes(context: TwitterImportRoutesContext) {
  const { debugLog, getProfileDir, memoryManager, settingsManager, twitterAuth } = context;
  const runner = createImportRunner(context);
  const stream = createProgressStream();
  const router = Router();

  const tellProgress: ImportProgress = (current, total, message = '') =>
    stream.emit({ phase: 'fetching', current, total, message });

  /** What the request answers, the listener hears as well. */
  async function telling<Result extends TwitterSync | TwitterArchiveImport>(
    message: string,
    work: () => Promise<Result>,
  ): Promise<Result> {
    // A result that lists errors still ends with 'complete'. Only a thrown error skips that event,
    // and the callers then send 'error' through `tellFailure`.
    stream.emit({ phase: 'starting', message });
    const result = await work();
    stream.emit({ phase: 'complete', ...result });
    return result;
  }

  router.get('/imports/twitter/sync-progress', stream.open);

  router.post('/imports/twitter/archive', async (req, res) => {
    // Read before the runner is asked, so a wrong path gets its own answer even while another
    // import runs, and the listener of that import hears nothing of it.
    const input = readArchiveRequest(req);
    // The failure is caught inside `runAlone`, not around it. Otherwise the refusal of a second
    // request would reach the listener as if the running import had failed.
    const result = await runner.runAlone(() =>
      telling('Reading archive…', () => runner.importArchive(input, tellProgress)).catch(tellFailure),
    );
    res.json({ success: true, ...result } satisfies TwitterArchiveImport & { success: true });
  });

  function readArchiveRequest(req: Request) {
    const { archiveDir } = recordOf(req.body);
    if (typeof archiveDir !== 'string' || !archiveDir) throw new Refusal(400, 'archiveDir is required');
    const path = expandTilde(archiveDir.trim());
    if (!existsSync(path)) throw new Refusal(400, `Path not found: ${path}`);
    if (!holdsTweets(path)) {
      throw new Refusal(
        400,
        `data/tweets.js not found inside ${path}. Make sure you extracted the X archive ZIP and selected the folder that contains the data/ subfolder.`,
      );
    }
    requireMemoryStore(memoryManager);
    // Whatever `getProfileDir` throws is answered as a missing profile.
    try {
      return { archiveDir: path, profileRoot: getProfileDir() };
    } catch {
      throw new Refusal(503, 'No active profile');
    }
  }

  router.post('/imports/twitter/sync', async (req, res) => {
    const { maxBatches = DEFAULT_PAGES } = recordOf(req.body);
    // The token is renewed inside `runAlone` as well, so two requests at once do not both renew
    // it.
    const result = await runner.runAlone(async () => {
      const { userId, username } = await twitterAuth.refreshAccessTokenIfNeeded().catch(tellFailure);
      if (!userId) throw new Refusal(400, 'No Twitter user id stored — reconnect');
      // Brings the asked number into the range from 1 to 100: 250 becomes 100, -3 becomes 1 and
      // 2.7 becomes 2. Zero, null and text that is no number fall back to 50.
      const request = {
        account: { userId, username },
        maxBatches: Math.min(MAX_PAGES, Math.max(1, Math.trunc(Number(maxBatches)) || DEFAULT_PAGES)),
        usage: { feature: 'twitter-import-sync', route: '/api/imports/twitter/sync' },
      };
      // The job keeps the number as it was asked for, not the one brought into range.
      const job = { options: { maxBatches }, onProgress: tellProgress };
      return telling('Connecting to Twitter…', () => runner.syncAccount(request, job)).catch(tellFailure);
    });
    res.json({ success: true, ...result } satisfies TwitterSync & { success: true });
  });

  // Throws the error on after telling it, so the request fails too. The return type `never` lets
  // it stand in a `catch` without changing the type of the result.
  function tellFailure(error: unknown): never {
    stream.emit({ phase: 'error', error: errorMessage(error) });
    throw error;
  }

  router.get('/imports/twitter/auto-import-check', async ({ query }, res) => {
    const isForced = ['1', 'true'].includes(textOf(query.force).toLowerCase());
    const check = await decide(isForced);
    if (check.action === 'importing') {
      // Not awaited, so the answer goes out at once. Should another import have begun since the
      // decision, the refusal ends in this `catch` too.
      runner.runAlone(importAtNight).catch(() => debugLog('[twitter-import] the import by itself failed'));
    }
    res.json(check);
  });

  // Only decides and starts nothing. The order counts: `isForced` overrides the wait for the
  // night, but neither a missing account nor the user's switch.
  async function decide(isForced: boolean): Promise<TwitterAutoImportCheck> {
    const connection = await twitterAuth.readAuth();
    if (!connection?.userId) {
      return {
        autoImportEnabled: false,
        action: 'no-oauth',
        reason: 'Twitter OAuth is not configured — connect your X account on the Importers page first.',
      };
    }
    const { twitterAutoImportEnabled, twitterAutoImportDeferToNightly } = settingsManager.getSettings();
    // Compared with false, so a setting that was never made counts as enabled. The one for the
    // nightly schedule works likewise: unset, it defers.
    if (twitterAutoImportEnabled === false) {
      return {
        autoImportEnabled: false,
        action: 'disabled',
        reason: 'Twitter auto-import is disabled in settings (toggle on the Importers page).',
      };
    }
    if (!isForced && twitterAutoImportDeferToNightly !== false) {
      return {
        autoImportEnabled: true,
        action: 'deferred-to-nightly',
        reason: 'Twitter auto-import runs at the nightly schedule. Use Sync Now for an immediate run.',
      };
    }
    return runner.isRunning()
      ? { autoImportEnabled: true, action: 'skipped', reason: IMPORT_IN_PROGRESS }
      : { autoImportEnabled: true, action: 'importing', reason: 'Twitter auto-import started' };
  }

  async function importAtNight(): Promise<void> {
    const { userId, username } = (await twitterAuth.readAuth()) ?? {};
    if (!userId) return;
    try {
      // Renewed within the `try`, so a token that X no longer accepts is noted as a problem on the
      // connection.
      await twitterAuth.refreshAccessTokenIfNeeded();
      await runner.syncAccount({
        account: { userId, username: username ?? null },
        maxBatches: NIGHTLY_PAGES,
        usage: { feature: 'twitter-import-auto', route: '/api/imports/twitter/auto-sync' },
      });
    } catch (error) {
      // Covers thrown errors only; those that come back inside a result are noted by `syncAccount`
      // itself.
      await runner.noteProblem(errorMessage(error), userId);
      throw error;
    }
  }

  return router;
}
