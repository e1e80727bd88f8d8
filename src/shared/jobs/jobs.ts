import type { JsonRecord } from '../values/unknown-values.js';

export type JobStatus = 'running' | 'paused' | 'cancelling' | FinalJobStatus;
export type FinalJobStatus = 'completed' | 'failed' | 'cancelled';

/** A run of background work, as `GET /api/jobs` lists it in the order of creation. */
export type ListedJob = {
  id: string;
  /** The types of imports begin with `import-`. */
  type: string;
  status: JobStatus;
  /** From 0 to 100. */
  progress: number;
  createdAt: string;
};

/** What `GET /api/jobs` answers. */
export type JobList = { jobs: ListedJob[] };

/** What starting a job answers: the new one, or the one that is under way. */
export type StartedJob = { job: ListedJob };

export type JobLogEntry = { ts: string; message: string };

/** What `GET /api/jobs/:id` answers, with the newest lines of its log. */
export type JobDetail = { job: ListedJob & { logs: JobLogEntry[]; result: unknown; error: string | null } };

/** What the readers of `GET /api/jobs/:id/stream` are told: first all that the job has written so far. */
export type JobStreamEvent =
  | { type: 'status'; status: JobStatus; progress: number; paused?: boolean; cancelRequested?: boolean }
  | { type: 'log'; message: string; progress?: number }
  | { type: 'done'; status: FinalJobStatus; progress: number; result: unknown; error: string | null };

/** A job that has ended, as it stays known for a month. */
export type JobHistoryEntry = {
  id: string;
  type: string;
  status: FinalJobStatus;
  external: boolean;
  createdAt: string;
  finishedAt: string;
  durationMs: number;
  progress: number;
  result: unknown;
  error: string | null;
  lastLog: string | null;
  options: JsonRecord | null;
};

/** What `GET /api/jobs/history` answers, newest first. */
export type JobHistoryAnswer = { entries: JobHistoryEntry[]; days: number };

const FINAL_STATUSES: ReadonlySet<JobStatus> = new Set(['completed', 'failed', 'cancelled']);

export function hasEnded({ status }: Pick<ListedJob, 'status'>): boolean {
  return FINAL_STATUSES.has(status);
}
