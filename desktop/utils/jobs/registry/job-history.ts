import { readFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import { type Clock, DAY_MS, systemClock } from '../../../../src/backend/base/clock/clock.js';
import { appendJsonLine, parseJsonLines } from '../../../../src/backend/base/files/json-lines.js';
import { fileQueue } from '../../../../src/backend/base/files/work-queue.js';
import { cutText } from '../../../../src/shared/cut-text.js';
import type { FinalJobStatus, JobHistoryEntry } from '../../../../src/shared/jobs.js';
import { isRecord } from '../../../../src/shared/unknown-values.js';
import type { BackgroundJob } from './background-job.js';

export type JobHistory = ReturnType<typeof createJobHistory>;

const MAX_LAST_LOG_LENGTH = 200;

/** The finished jobs of all profiles, one line each. The only trace of a job after the server has stopped. */
export function createJobHistory({ path, clock = systemClock }: { path: string; clock?: Clock }) {
  function appendJobHistory(job: BackgroundJob, status: FinalJobStatus): Promise<void> {
    const finishedMs = clock.now();
    const lastLog = job.logs.at(-1);
    return appendJsonLine(path, {
      id: job.id,
      type: job.type,
      status,
      external: job.external ?? false,
      createdAt: job.createdAt,
      finishedAt: new Date(finishedMs).toISOString(),
      durationMs: finishedMs - Date.parse(job.createdAt),
      progress: job.progress,
      result: job.result,
      error: job.error,
      lastLog: lastLog ? cutText(lastLog.message, MAX_LAST_LOG_LENGTH) : null,
      options: job.options ?? null,
    } satisfies JobHistoryEntry);
  }

  /** Newest first. A history that cannot be read is empty. */
  async function readJobHistory(days = 7): Promise<JobHistoryEntry[]> {
    const sinceMs = clock.now() - days * DAY_MS;
    // Waits for the lines of jobs that have just ended.
    const text = await fileQueue.run(resolve(path), () => readFile(path, 'utf8')).catch(() => '');
    // Only this history writes the file.
    const entries = parseJsonLines(text).filter(isRecord) as JobHistoryEntry[];
    return entries.filter(({ finishedAt }) => Date.parse(finishedAt) >= sinceMs).reverse();
  }

  return { appendJobHistory, readJobHistory };
}
