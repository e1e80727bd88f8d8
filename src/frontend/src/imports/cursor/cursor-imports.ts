/*
 * Starts an import on the server and asks for its progress about once a second until it is no
 * longer running. The function that follows the import is run by a work list, whose shared state
 * can be watched from elsewhere, and its last progress is then put into words for the user. A stop
 * is passed on to the server as the cancelling of a job; it does not end the asking by itself.
 */
import { getJson, sendJson } from '#lib/server/api.js';
import { countOf } from '#lib/words/count-of.js';
import { wait } from '#lib/work/wait.js';
import { createWorkList, type WorkState } from '#lib/work/work-list.js';
import type { CursorImportAnswer, CursorImportProgress } from '#shared/imports/cursor-import.js';
import { announceOutcome } from '../chosen-tab.js';
import { cancelJob, findRunningJob } from '../import-jobs.js';
import { describeNothing, type Outcome } from '../outcome.js';

const LOOK_AGAIN_MS = 1000;

export const cursorImports = createWorkList<CursorImportProgress>();

export async function importCursorLogs(): Promise<void> {
  const work = await cursorImports.start([{ name: 'Logs of Cursor', run: followImport }]);
  if (work) announceOutcome('cursor', 'Cursor', describeCursorImport(work));
}

/** The server works by itself, also on what another window has begun. */
async function followImport(signal: AbortSignal): Promise<CursorImportProgress> {
  let { progress } = await getJson<CursorImportAnswer>('/api/import-cursor-log/progress');
  // An import that is running already is joined, and no second one is asked for.
  if (!progress.isRunning)
    ({ progress } = await sendJson<CursorImportAnswer>('POST', '/api/import-cursor-log'));
  let isCancelled = false;
  while (progress.isRunning) {
    // After a stop the loop goes on until the server reports the end, so what is returned is the
    // state the import really ended in. The job is looked for once, even if none is found.
    if (signal.aborted && !isCancelled) {
      const job = await findRunningJob(['import-cursor']);
      if (job) await cancelJob(job.id);
      isCancelled = true;
    }
    await wait(LOOK_AGAIN_MS);
    ({ progress } = await getJson<CursorImportAnswer>('/api/import-cursor-log/progress'));
  }
  if (progress.status === 'error') throw new Error(progress.error);
  return progress;
}

export function describeCursorImport(work: WorkState<CursorImportProgress>): Outcome {
  const [progress] = work.results;
  // Without a progress the run has failed or was stopped, so only the reasons are left to tell.
  if (!progress) {
    const reasons = work.failures.map(({ reason }) => reason);
    return describeNothing(reasons, work.isStopping);
  }
  const { status, processed } = progress;
  const isMissing = status === 'not_found';
  return {
    headline: processed > 0 ? `New turns from ${countOf(processed, 'workspace')} are here` : 'Nothing new',
    details: isMissing ? ['There are no logs of Cursor on this computer.'] : [],
    problems: [],
    hasFailed: false,
  };
}
