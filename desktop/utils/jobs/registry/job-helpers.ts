import type { JobType } from '#shared/jobs/job-names.js';
import { hasEnded } from '#shared/jobs/jobs.js';
import { errorMessage, type JsonRecord } from '#shared/values/unknown-values.js';
import type { BackgroundJob } from './background-job.js';
import type { JobRegistry } from './job-registry.js';

export type JobHelpers = ReturnType<typeof createJobHelpers> & {
  /** Starts one of the application's own jobs, or answers the one that is under way. */
  startJob(type: string, options?: JsonRecord): BackgroundJob;
};

/**
 * Lets another feature show its own long work as a job. It starts the job, reports progress, looks at
 * `cancelRequested` between its steps, and completes or fails the job in the end, also after a cancel.
 */
export function createJobHelpers(registry: JobRegistry, onStart?: (job: BackgroundJob) => void) {
  const { createJob, appendLog, setJobProgress, endJob, getJob } = registry;
  return {
    startExternalJob(type: JobType, options: JsonRecord = {}): BackgroundJob {
      const job = createJob(type, { external: true, options });
      onStart?.(job);
      return job;
    },
    setJobProgress(job: BackgroundJob | null | undefined, progress: number, message?: string): void {
      if (job) setJobProgress(job, progress, message);
    },
    completeExternalJob(job: BackgroundJob | null | undefined, result?: unknown): void {
      if (!job || hasEnded(job)) return;
      setJobProgress(job, 100, 'Completed');
      endJob(job, { status: 'completed', result });
    },
    failExternalJob(job: BackgroundJob | null | undefined, error: unknown): void {
      if (!job || hasEnded(job)) return;
      appendLog(job, `Failed: ${errorMessage(error)}`);
      endJob(job, { status: 'failed', error });
    },
    getJob,
  };
}
