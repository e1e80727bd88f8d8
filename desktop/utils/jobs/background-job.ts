import type { JsonRecord } from '../../../src/shared/records.js';

export type JobStatus = 'running' | 'paused' | 'cancelling' | FinalStatus;
type FinalStatus = 'completed' | 'failed' | 'cancelled';

/** One run of background work, kept until the server stops. */
export type BackgroundJob = {
  /** `job_<time of creation>_<number>` */
  id: string;
  /** The types of imports begin with `import-`. */
  type: string;
  status: JobStatus;
  /** From 0 to 100. */
  progress: number;
  createdAt: string;
  /** Oldest first; a job that logs in a tight loop loses its first lines. */
  logs: JobLogEntry[];
  paused: boolean;
  /** Stays set: whoever does the work stops at the next chance. */
  cancelRequested: boolean;
  result: unknown;
  error: string | null;
  /** Only on jobs whose work another feature does by itself, with what it was asked to do. */
  external?: true;
  options?: JsonRecord;
  /** Rebuilds the whole embedding index. */
  _force?: true;
};

type JobLogEntry = { ts: string; message: string };

/** What the readers of a job's stream are told. */
export type JobStreamEvent =
  | { type: 'status'; status: JobStatus; progress: number; paused?: boolean; cancelRequested?: boolean }
  | { type: 'log'; message: string; progress?: number }
  | { type: 'done'; status: FinalStatus; progress: number; result: unknown; error: string | null };

const FINAL_STATUSES: ReadonlySet<JobStatus> = new Set(['completed', 'failed', 'cancelled']);

export function hasEnded({ status }: BackgroundJob): boolean {
  return FINAL_STATUSES.has(status);
}
