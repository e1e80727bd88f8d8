/*
 * Describes the stored tasks, the record of a run, and the functions through which the scheduler
 * reads, matches and runs tasks. A schedule goes through `parseCron` first, and the resulting
 * object goes to `matchesCron`. Starting the timers and running a task can each be answered with
 * `Disabled` instead of a result.
 */
import type { DebugLog } from '../../../src/backend/base/debug-log.js';
import type { Settings } from '../../settings/settings.js';
import type { LocalInference } from '../local-models/local-inference-types.js';

export type ScheduledTask = {
  id: string;
  name?: string;
  enabled: boolean;
  /** Five cron fields. */
  schedule: string;
  /** The task's output may be read without the API token. */
  exposeHttp?: boolean;
};

export type ScheduledRun = {
  runId: string;
  startedAt: string;
  finishedAt: string;
  status: 'success' | 'error' | 'timeout';
  /**
   * May be null for a failed run too, so readers need a text of their own for that case.
   */
  error: string | null;
  outputPreview: string | null;
};

/**
 * Returned, not thrown: callers must check for it before they use the result as a run.
 */
type Disabled = { code: string; disabled: true };
/**
 * `never[]` accepts functions with any parameters, but none can be called with an argument through
 * this type.
 */
type RunTask = (...args: never[]) => Promise<string>;

/** What the scheduled tasks' own feature offers to the clock that fires them. */
export type ScheduledTasksModule = {
  createScheduledTaskStore(options: {
    getProfileRoot: () => string;
    debugLog: DebugLog;
    isExecutionEnabled: () => boolean;
  }): {
    listTasks(): Promise<ScheduledTask[]>;
    appendRunHistory(taskId: string, run: ScheduledRun): Promise<void>;
    genRunId(): string;
  };
  runScheduledTask(options: {
    task: ScheduledTask;
    outputBaseDir: string;
    runId: string;
    triggeredBy: 'schedule';
    localLLM: RunTask;
    llm: RunTask;
    outputUrlBase: string | null;
    executionEnabled: boolean;
    debugLog: DebugLog;
  }): Promise<ScheduledRun | Disabled>;
  startScheduledTaskScheduler(options: {
    tick: () => Promise<void>;
    executionEnabled: boolean;
  }): { started: true } | Disabled;
  createTaskLLMHelpers(options: {
    localInference?: LocalInference;
    settingsManager: Settings;
    debugLog: DebugLog;
    getPort: () => number;
  }): { localLLM: RunTask; llm: RunTask };
  /** Throws on anything but five valid fields. */
  parseCron(expression: string): object;
  matchesCron(schedule: object, date: Date): boolean;
};
