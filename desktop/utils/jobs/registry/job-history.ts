import { resolve } from 'node:path';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { readIfPresent } from '#base/files/json-file.js';
import { parseJsonLines } from '#base/files/json-lines.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import type { FinalJobStatus, JobHistoryEntry } from '#shared/jobs/jobs.js';
import { cutText } from '#shared/texts/cut-text.js';
import { DAY_MS } from '#shared/values/durations.js';
import { findOldestKept } from '#shared/values/recorded-times.js';
import { isRecord } from '#shared/values/unknown-values.js';
import type { OwnRecords, ProfileMark } from '../../system/profiles/own-records.js';
import type { BackgroundJob } from './background-job.js';

export type JobHistory = ReturnType<typeof createJobHistory>;

const MAX_LAST_LOG_LENGTH = 200;
export const MAX_HISTORY_DAYS = 30;

type HistoryOptions = { path: string; ownRecords: Pick<OwnRecords, 'mark' | 'pickOwn'>; clock?: Clock };
type StoredJob = JobHistoryEntry & ProfileMark;

/** The finished jobs of all profiles, one line each. The only trace of a job after the server has stopped. */
export function createJobHistory({ path, ownRecords, clock = systemClock }: HistoryOptions) {
  function appendJobHistory(job: BackgroundJob, status: FinalJobStatus): Promise<void> {
    const finishedMs = clock.now();
    const entry: JobHistoryEntry = {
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
      lastLog: cutText(job.logs.at(-1)?.message ?? '', MAX_LAST_LOG_LENGTH) || null,
      options: job.options ?? null,
    };
    return fileQueue.run(resolve(path), async () => {
      const entries = await readEntries();
      const times = entries.map(({ finishedAt }) => Date.parse(finishedAt));
      const oldestMs = findOldestKept(MAX_HISTORY_DAYS * DAY_MS, times, finishedMs);
      const kept = [
        ...entries.filter((_, place) => times[place]! >= oldestMs),
        withoutQuotations(ownRecords.mark(entry)),
      ];
      await writeFileAtomic(path, kept.map((each) => `${JSON.stringify(each)}\n`).join(''));
    });
  }

  /** Those of this profile, newest first. A history that cannot be read is empty. */
  async function readJobHistory(days = 7): Promise<JobHistoryEntry[]> {
    // Waits for the lines of jobs that have just ended.
    const entries = await fileQueue.run(resolve(path), readEntries).catch(() => []);
    const sinceMs = clock.now() - days * DAY_MS;
    const recent = entries.filter(({ finishedAt }) => Date.parse(finishedAt) >= sinceMs);
    return ownRecords.pickOwn(recent).reverse();
  }

  async function readEntries(): Promise<StoredJob[]> {
    // Only this history writes the file.
    const entries = parseJsonLines((await readIfPresent(path)) ?? '').filter(isRecord) as StoredJob[];
    return entries.map(withoutQuotations);
  }

  return { appendJobHistory, readJobHistory };
}

/**
 * The history lies outside of the profiles, and outlives what is deleted. So it keeps the figures of a result and not its
 * texts, and of a log line nothing from a quotation on, whose end may be cut off.
 */
function withoutQuotations({ result, lastLog, ...entry }: StoredJob): StoredJob {
  return { ...entry, result: keepFigures(result), lastLog: lastLog?.replace(/".*/s, '"…"') ?? null };
}

function keepFigures(result: unknown): unknown {
  if (!isRecord(result)) return typeof result === 'string' || Array.isArray(result) ? null : result;
  const figures = Object.entries(result).map(([name, value]) => [name, keepFigures(value)]);
  return Object.fromEntries(figures.filter(([, value]) => value !== null));
}
