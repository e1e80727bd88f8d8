/** A program of the user's that the application starts by itself, as the task store hands it out. */
export type ScheduledTask = {
  id: string;
  name: string;
  description: string;
  code: string;
  /** Five cron fields. */
  schedule: string;
  /** The user has armed it. It runs only where the user has also allowed such programs at all. */
  enabled: boolean;
  /** Its output may be read without the API token. */
  exposeHttp: boolean;
  /** ISO 8601, like every time here. */
  createdAt: string;
  updatedAt: string;
  /** Since when it is armed, or not, with this schedule. */
  plannedSince: string;
  /** The minute for which the clock has started it last, also where that run has left nothing behind. */
  startedFor: string | null;
  lastRunAt: string | null;
  lastRunStatus: TaskRunStatus | null;
  lastRunDurationMs: number | null;
  lastRunOutputPreview: string | null;
  /** Newest first. */
  runHistory: TaskRunEntry[];
  /** The user does not allow such programs, whatever is armed. */
  executionDisabled: boolean;
  /** It will run when its time comes. */
  effectiveEnabled: boolean;
};

/** A task as screens and models see it. */
export type PublicScheduledTask = Omit<ScheduledTask, 'runHistory' | 'plannedSince' | 'startedFor'> & {
  /** In words, as far as there are some. */
  scheduleDescription: string;
  /** Why the last run has failed. */
  lastRunError: string | null;
  /** When it was due and did not run, as the application was closed. Only in the list, and only until its next run. */
  missedAt?: string;
  /** Only where one task alone is asked for. */
  runHistory?: TaskRunEntry[];
};

export type TaskRunStatus = 'success' | 'error' | 'timeout';

export type TaskRunEntry = {
  runId: string;
  startedAt: string;
  finishedAt: string;
  durationMs: number;
  triggeredBy: 'schedule' | 'manual';
  status: TaskRunStatus;
  error: string | null;
  /** Oldest first. */
  logs: TaskLogEntry[];
  outputBytes: number;
  outputFiles: TaskOutputFile[];
  outputPreview: string | null;
};

export type TaskLogEntry = { t: string; level: 'log' | 'info' | 'warn' | 'error' | 'debug'; text: string };

export type TaskOutputFile = {
  /** Below the task's output folder. */
  name: string;
  bytes: number;
  writtenAt: string;
  /** What the program returned, in place of a file that it wrote itself. */
  source?: 'auto-return';
};

export type CronCheck = { valid: true } | { valid: false; error: string };

// The answers of the routes under `/api/scheduled-tasks`.

export type TaskList = { tasks: PublicScheduledTask[]; max: number };
export type TaskAnswer = { task: PublicScheduledTask };
export type TaskDeleted = { success: true };
export type ExecutionSwitch = { enabled: boolean };
export type CronAnswer = { valid: true; description: string } | { valid: false; error: string };
export type TaskRunAnswer = { run: TaskRunEntry } | { code: string; disabled: true; error: string };
/** The beginning of a file, and how long all of it is. */
export type TaskOutputContent = { filename: string; content: string; bytes: number; truncated: boolean };
