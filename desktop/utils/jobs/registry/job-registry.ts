import { EventEmitter } from 'node:events';
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import { type FinalJobStatus, hasEnded, type JobStatus, type JobStreamEvent } from '#shared/jobs/jobs.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { BackgroundJob } from './background-job.js';
import type { JobHistory } from './job-history.js';

export type JobRegistry = ReturnType<typeof createJobRegistry>;

type JobOutcome =
  { status: 'completed'; result?: unknown } | { status: 'failed'; error: unknown } | { status: 'cancelled' };

const MAX_JOB_LOG_ENTRIES = 2000;

/** Every background job since the server started, in order of creation, and what its watchers are told. */
export function createJobRegistry(options: {
  history: Pick<JobHistory, 'appendJobHistory'>;
  debugLog: DebugLog;
  /** A job has ended, and stands in the history. */
  onEnd?: () => void;
  clock?: Clock;
}) {
  const { history, debugLog, onEnd, clock = systemClock } = options;
  const jobs = new Map<string, BackgroundJob>();
  const cancellations = new Map<string, AbortController>();
  // One event name per job. Any number of windows may watch it.
  const streams = new EventEmitter().setMaxListeners(0);

  function createJob(type: string, extras: Partial<BackgroundJob> = {}): BackgroundJob {
    const nowMs = clock.now();
    const job: BackgroundJob = {
      id: `job_${nowMs}_${jobs.size + 1}`,
      type,
      status: 'running',
      progress: 0,
      createdAt: new Date(nowMs).toISOString(),
      logs: [],
      paused: false,
      cancelRequested: false,
      result: null,
      error: null,
      ...extras,
    };
    jobs.set(job.id, job);
    cancellations.set(job.id, new AbortController());
    debugLog('[jobs] created');
    return job;
  }

  function appendLog(job: BackgroundJob, message: string): void {
    job.logs.push({ ts: new Date(clock.now()).toISOString(), message });
    if (job.logs.length > MAX_JOB_LOG_ENTRIES) job.logs.shift();
    writeToStreams(job, { type: 'log', message, progress: job.progress });
    debugLog('[jobs] log line');
  }

  function setJobProgress(job: BackgroundJob, progress: number, message?: string): void {
    // A share of nothing is no number.
    job.progress = Math.min(100, Math.max(0, Math.round(progress) || 0));
    if (message) appendLog(job, message);
    else writeToStreams(job, { type: 'status', status: job.status, progress: job.progress });
  }

  /** Only the first end counts, so that a job never contradicts its line in the history. */
  function endJob(job: BackgroundJob, outcome: JobOutcome): void {
    if (hasEnded(job)) return;
    const { status } = outcome;
    job.status = status;
    if (status === 'completed') Object.assign(job, { progress: 100, result: outcome.result ?? null });
    if (status === 'failed') job.error = errorMessage(outcome.error);
    history
      .appendJobHistory(job, status)
      .catch(() => debugLog('[jobs] history not written'))
      .finally(onEnd);
    writeToStreams(job, describeEnd(job));
  }

  // These three only ask: whoever does the work looks at the job between its steps.

  function pauseJob(job: BackgroundJob): void {
    job.paused = true;
    changeStatus(job, 'paused');
  }

  function resumeJob(job: BackgroundJob): void {
    job.paused = false;
    changeStatus(job, 'running');
  }

  function cancelJob(job: BackgroundJob): void {
    job.cancelRequested = true;
    changeStatus(job, 'cancelling');
    cancellations.get(job.id)?.abort();
  }

  function changeStatus(job: BackgroundJob, status: JobStatus): void {
    job.status = status;
    const { progress, paused, cancelRequested } = job;
    writeToStreams(job, { type: 'status', status, progress, paused, cancelRequested });
  }

  function writeToStreams(job: BackgroundJob, event: JobStreamEvent): void {
    streams.emit(job.id, event);
  }

  /** Answers what ends the watching. */
  function watchJob(job: BackgroundJob, onEvent: (event: JobStreamEvent) => void): () => void {
    streams.on(job.id, onEvent);
    return () => streams.off(job.id, onEvent);
  }

  return {
    createJob,
    getJob: (id: string): BackgroundJob | null => jobs.get(id) ?? null,
    listJobs: (): BackgroundJob[] => [...jobs.values()],
    appendLog,
    setJobProgress,
    endJob,
    pauseJob,
    resumeJob,
    cancelJob,
    /** Aborted when the job is cancelled. */
    getCancelSignal: (job: BackgroundJob): AbortSignal => cancellations.get(job.id)!.signal,
    watchJob,
  };
}

/** What is last told of a job that has ended. */
export function describeEnd({ status, progress, result, error }: BackgroundJob): JobStreamEvent {
  // The end is what set it.
  return { type: 'done', status: status as FinalJobStatus, progress, result, error };
}
