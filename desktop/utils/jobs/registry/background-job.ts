import type { JobLogEntry, ListedJob } from '#shared/jobs/jobs.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';

/** One run of background work, kept until the server stops. Its id is `job_<time of creation>_<number>`. */
export type BackgroundJob = ListedJob & {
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
