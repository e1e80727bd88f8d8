import { setTimeout as wait } from 'node:timers/promises';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { titleJobNotice } from '#shared/jobs/job-names.js';
import { hasEnded } from '#shared/jobs/jobs.js';
import { errorMessage, type JsonRecord, ownValue } from '#shared/values/unknown-values.js';
import { isRebuildAsked } from '../embedding-index/embed-options.js';
import type { NotificationStore } from '../notifications/notification-store.js';
import type { BackgroundJob } from './background-job.js';
import type { JobHistory } from './job-history.js';
import type { JobRegistry } from './job-registry.js';
import { logStrayErrors } from './log-stray-errors.js';

/** Does the work of one job. The job ends when this does: it fails with what is thrown. */
export type JobBody = (run: JobRun, options: JsonRecord) => Promise<JobReport>;

export type JobReport = {
  /** Tells the user in a notice what was done. */
  message: string;
  result?: unknown;
};

export type JobRun = {
  /** For the requests of the job: aborted when the user cancels it. */
  signal: AbortSignal;
  log(message: string): void;
  setProgress(progress: number, message?: string): void;
  /** To be awaited between two steps: holds a paused job, and throws in a cancelled one, which ends it. */
  checkpoint(): Promise<void>;
  /** Whether another job of this type begins when this one ends. */
  isNextWaiting(): boolean;
};

/** Two runs at once would write the same files. */
const MUTATING_JOBS: ReadonlySet<string> = new Set(['consolidation-write', 'embed-index', 'dream-cycle']);

/** After a month without a run it is news again. */
const TOLD_DAYS = 30;
const POLL_MS = 100;
const MAX_FORCE_WAIT_MS = 30_000;
const FORCE_ABORTED =
  'Force re-embed aborted: a prior embedding run did not stop within 30s. Cancel or wait for it to finish, then retry.';

export type InternalJobs = ReturnType<typeof createInternalJobs>;

type InternalJobsOptions = {
  registry: JobRegistry;
  history: Pick<JobHistory, 'readJobHistory'>;
  /** By the types of the jobs. */
  bodies: Record<string, JobBody>;
  notifications: Pick<NotificationStore, 'addNotification'>;
  clock?: Clock;
};

/** The jobs whose work is done here, unlike imports, which only report theirs. */
export function createInternalJobs(options: InternalJobsOptions) {
  const { registry, history, bodies, notifications, clock = systemClock } = options;

  /**
   * Answers at once, with the job that is under way when there is one. A rebuild of the embedding index takes the
   * place of an ordinary embedding run.
   */
  function startJob(type: string, jobOptions: JsonRecord = {}): BackgroundJob {
    const isForced = type === 'embed-index' && isRebuildAsked(jobOptions);
    const earlier = MUTATING_JOBS.has(type) ? listUnfinished(type) : [];
    const underWay = earlier.find((job) => !job.cancelRequested && (job._force || !isForced));
    if (underWay) return underWay;

    for (const job of earlier) if (!job.cancelRequested) registry.cancelJob(job);
    const job = registry.createJob(type, isForced ? { _force: true } : {});
    begin(job, jobOptions, earlier);
    return job;
  }

  /** Starts a job that waits for all others of its type, in place of joining them. */
  function queueJob(type: string, jobOptions: JsonRecord): BackgroundJob {
    const earlier = listUnfinished(type);
    const job = registry.createJob(type);
    begin(job, jobOptions, earlier);
    return job;
  }

  function begin(job: BackgroundJob, jobOptions: JsonRecord, earlier: BackgroundJob[]): void {
    const body = ownValue(bodies, job.type);
    if (body) void runJob(job, earlier, (run) => body(run, jobOptions));
    else Object.assign(job, { status: 'failed', error: `Unknown job type: ${job.type}` });
  }

  function listUnfinished(type: string): BackgroundJob[] {
    return registry.listJobs().filter((job) => job.type === type && !hasEnded(job));
  }

  async function runJob(
    job: BackgroundJob,
    earlier: BackgroundJob[],
    work: (run: JobRun) => Promise<JobReport>,
  ): Promise<void> {
    let stopLogging = () => {};
    let report: JobReport;
    try {
      if (earlier.length > 0) await waitForTurn(job, earlier);
      stopLogging = logStrayErrors((message) => registry.appendLog(job, message));
      report = await work(createRun(job));
    } catch (error) {
      if (job.cancelRequested) return registry.endJob(job, { status: 'cancelled' });
      if (!(await isToldAlready(job, errorMessage(error)))) notify(job, 'Failed', errorMessage(error));
      return registry.endJob(job, { status: 'failed', error });
    } finally {
      stopLogging();
    }
    notify(job, 'Complete', report.message);
    registry.endJob(job, { status: 'completed', result: report.result });
  }

  /** Embedding begins by itself at each start and import, and would tell each time that the network is missing. */
  async function isToldAlready({ type }: BackgroundJob, error: string): Promise<boolean> {
    if (type !== 'embed-index') return false;
    const ended = await history.readJobHistory(TOLD_DAYS);
    const last = ended.find((entry) => entry.type === type && entry.status !== 'cancelled');
    return last?.status === 'failed' && last.error === error;
  }

  /** A cancelled run still writes until its next checkpoint. */
  async function waitForTurn(job: BackgroundJob, earlier: BackgroundJob[]): Promise<void> {
    const sinceMs = clock.now();
    while (!job.cancelRequested && !earlier.every(hasEnded)) {
      if (job._force && clock.now() - sinceMs >= MAX_FORCE_WAIT_MS) {
        registry.appendLog(job, FORCE_ABORTED);
        throw new Error(FORCE_ABORTED);
      }
      await wait(POLL_MS);
    }
    // A job that was paused while it waited must not begin either.
    await createRun(job).checkpoint();
  }

  function createRun(job: BackgroundJob): JobRun {
    const signal = registry.getCancelSignal(job);
    return {
      signal,
      log: (message) => registry.appendLog(job, message),
      setProgress: (progress, message) => registry.setJobProgress(job, progress, message),
      async checkpoint() {
        while (job.paused && !job.cancelRequested) await wait(POLL_MS);
        signal.throwIfAborted();
      },
      isNextWaiting: () => listUnfinished(job.type).some((other) => other !== job && !other.cancelRequested),
    };
  }

  function notify({ type }: BackgroundJob, end: 'Complete' | 'Failed', message: string): void {
    notifications.addNotification({
      type: end === 'Complete' ? 'job_completed' : 'job_failed',
      title: titleJobNotice(type, end),
      message,
      targetView: 'tasks',
    });
  }

  return { startJob, queueJob };
}
