import type { JobType } from '#shared/jobs/job-names.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';

type JobHelpers = RouteContext['jobHelpers'];

export type ImportProgress = (current: number, total: number, message?: string) => void;

/** How an import shows among the background jobs, where it can be stopped. */
export type ImportJob<Result> = {
  type: JobType;
  options: JsonRecord;
  /** What the job keeps of the result, in which the texts of its errors may be many. */
  summarize: (result: Result) => JsonRecord;
  /** Why an import that has ended without an error has brought nothing at all. */
  findFailure?: (result: Result) => string | undefined;
  /** Hears what the job is told. */
  onProgress?: ImportProgress;
};

export type ImportRun = { onProgress: ImportProgress; shouldCancel: () => boolean };

/** Their links can wait for the night. */
const EMBED_OPTIONS = { continuous: true, topNeighbors: 0, batchSize: 2000 };

/** Runs an import as a background job, which ends with it. */
export async function runAsJob<Result>(
  jobHelpers: JobHelpers,
  { type, options, summarize, findFailure, onProgress }: ImportJob<Result>,
  work: (run: ImportRun) => Promise<Result>,
): Promise<Result> {
  const job = jobHelpers?.startExternalJob(type, options);
  try {
    const result = await work({
      shouldCancel: () => job?.cancelRequested ?? false,
      onProgress(current, total, message) {
        onProgress?.(current, total, message);
        jobHelpers?.setJobProgress(job, (100 * current) / total, message || `${current}/${total}`);
      },
    });
    const failure = findFailure?.(result);
    if (failure) jobHelpers?.failExternalJob(job, failure);
    else {
      const hasStopped = job?.cancelRequested && { cancelled: true };
      jobHelpers?.completeExternalJob(job, { ...summarize(result), ...hasStopped });
    }
    return result;
  } catch (error) {
    jobHelpers?.failExternalJob(job, error);
    throw error;
  } finally {
    // Also what a cancelled or failed import has brought.
    embedNewMemories(jobHelpers);
  }
}

/** New memories are found by meaning once they are embedded. */
export function embedNewMemories(jobHelpers: JobHelpers): void {
  jobHelpers?.startJob('embed-index', EMBED_OPTIONS);
}
