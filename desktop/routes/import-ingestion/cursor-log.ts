/*
 * Starts the import of Cursor logs in the background and lets callers ask for its progress. The
 * start request marks the import as running, launches it and answers at once. The work then runs
 * as a job, while a timer copies the shared progress into the job's reports. That progress,
 * reached through the getter and setter of the context, is also what refuses a second start.
 */
import { Router } from 'express';
import type { CursorImportAnswer } from '#shared/imports/cursor-import.js';
import { errorMessage, recordOf } from '#shared/values/unknown-values.js';
import { IDLE_IMPORT } from '../../utils/imports/conversions/cursor-log/import-cursor-logs.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { ImportRoutesContext } from './import-routes-context.js';
import { runAsJob } from './run-as-job.js';

type CursorLogRoutesContext = Pick<
  ImportRoutesContext,
  | 'debugLog'
  | 'getCursorImportProgress'
  | 'importCursorLogsEmbedded'
  | 'jobHelpers'
  | 'resolvedPaths'
  | 'setCursorImportProgress'
>;

const REPORT_INTERVAL_MS = 1500;

/** Starts the import of the Cursor editor's logs, which goes on by itself, and tells how far it is. */
export function createCursorLogRoutes(context: CursorLogRoutesContext) {
  const { debugLog, importCursorLogsEmbedded, jobHelpers, resolvedPaths } = context;
  const { getCursorImportProgress, setCursorImportProgress } = context;
  const router = Router();

  router.post('/import-cursor-log', (req, res) => {
    if (getCursorImportProgress().isRunning) {
      throw new Refusal(409, 'Import already in progress', { progress: getCursorImportProgress() });
    }
    // Set before anything is awaited, so a second request that arrives right after already meets
    // the 409.
    setCursorImportProgress({ ...IDLE_IMPORT, isRunning: true, status: 'starting' });
    // Not awaited, as the answer should not wait for the import. Failures are caught inside
    // runImport.
    void runImport(Boolean(recordOf(req.body).ignoreOffset));
    const message = 'Cursor import started in background';
    res.json({ message, progress: getCursorImportProgress() } satisfies CursorImportAnswer);
  });

  router.get('/import-cursor-log/progress', (_req, res) => {
    res.json({ progress: getCursorImportProgress() } satisfies CursorImportAnswer);
  });

  async function runImport(ignoreOffset: boolean): Promise<void> {
    const job = { type: 'import-cursor', options: { ignoreOffset }, summarize: countWorkspaces } as const;
    let reports: NodeJS.Timeout | undefined;
    try {
      await runAsJob(jobHelpers, job, ({ onProgress, shouldCancel }) => {
        reports = setInterval(() => {
          const { processed, total, currentWorkspace } = getCursorImportProgress();
          // With a workspace the report reads like "2/5 · w1"; an empty name adds nothing.
          const place = currentWorkspace && ` · ${currentWorkspace}`;
          onProgress(processed, total, `${processed}/${total}${place}`);
        }, REPORT_INTERVAL_MS);
        // Handing back the promise ties the end of the job to the end of the import.
        return importCursorLogsEmbedded(resolvedPaths, { ignoreOffset, shouldCancel });
      });
    } catch (error) {
      debugLog('❌ the import of the Cursor logs failed');
      // Replaces the progress as a whole, so that the next start is not refused for an import that
      // failed.
      setCursorImportProgress({ ...IDLE_IMPORT, status: 'error', error: errorMessage(error) });
    } finally {
      // Also runs if the job never got to set the timer; clearInterval accepts undefined.
      clearInterval(reports);
    }
  }

  function countWorkspaces() {
    const { processed, total } = getCursorImportProgress();
    return { processed, total };
  }

  return router;
}
