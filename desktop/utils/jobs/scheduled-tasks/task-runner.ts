import type { ChildProcess } from 'node:child_process';
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import { endProcessTree } from '#base/processes/process-tree.js';
import { startNode } from '#base/processes/start-node.js';
import type {
  ScheduledTask,
  TaskLogEntry,
  TaskOutputFile,
  TaskRunEntry,
} from '#shared/plans/scheduled-tasks.js';
import { errorMessage, type JsonRecord } from '#shared/values/unknown-values.js';
import { disabledExecutionResult } from '../../../config/v1-execution-policy.js';
import { getApiToken } from '../../../security/api-auth.js';
import { runStartedBy } from '../../models/usage-log/started-by-hand.js';
import { pickProgramEnv } from '../../tools/mcp-servers/confined-env.js';
import { isScheduledExecutionAllowed } from './execution-gate.js';
import { getTaskOutputDir } from './task-folders.js';
import processSource from './task-process.cjs?raw';

/** Has a model write a text for a task. Its errors are for the task's author to read. */
export type AskModel = (
  prompt: string,
  options: JsonRecord,
  /** Aborted when the task's process has ended: nobody reads the text then. */
  signal: AbortSignal,
) => Promise<string>;

export type RunOptions = {
  task: Pick<ScheduledTask, 'id' | 'name' | 'code'>;
  /** The folder of the profile's tasks. */
  taskRoot: string;
  runId: string;
  triggeredBy?: TaskRunEntry['triggeredBy'];
  localLLM?: AskModel;
  llm?: AskModel;
  /** Where others read the task's output; null when it is not published. */
  outputUrlBase?: string | null;
  timeoutMs?: number;
  /** The user stops this run. */
  signal?: AbortSignal;
  executionEnabled?: boolean;
  debugLog: DebugLog;
  clock?: Clock;
};

type DisabledRun = ReturnType<typeof disabledExecutionResult>;

type Message =
  | { kind: 'log'; entry: TaskLogEntry }
  | { kind: 'file'; file: TaskOutputFile; preview: string | null }
  | { kind: 'ask'; id: number; helper: 'llm' | 'localLLM'; prompt: string; options: JsonRecord }
  | { kind: 'done'; error: string | null };

export const DEFAULT_TIMEOUT_MS = 5 * 60 * 1000;
const TIMED_OUT = 'task timed out';
const STOPPED = 'stopped before its end';

/** The errand that a run of the task is, whether the user or the clock has started it. */
export const nameRun = ({ id }: Pick<ScheduledTask, 'id'>) => `scheduled-task/${id}`;

/** Each process with the id of its task. */
const children = new Map<ChildProcess, string>();

/** What the user no longer allows to run stops at once, however busy it is: all tasks, or the one that is named. */
export function endRunningTasks(taskId?: string): void {
  for (const [child, id] of children) {
    if (taskId === undefined || id === taskId) endProcessTree(child, 'SIGKILL');
  }
}

/**
 * Runs a task's script, in a process of its own, with all rights of the user, and tells how it went. Whatever the script
 * does, this does not fail.
 */
export async function runScheduledTask(options: RunOptions): Promise<TaskRunEntry | DisabledRun> {
  const { executionEnabled = false, triggeredBy = 'schedule', clock = systemClock } = options;
  if (!isScheduledExecutionAllowed(executionEnabled)) return disabledExecutionResult('scheduledCode');
  const startMs = clock.now();
  const output: Pick<TaskRunEntry, 'logs' | 'outputBytes' | 'outputFiles' | 'outputPreview'> = {
    logs: [],
    outputBytes: 0,
    outputFiles: [],
    outputPreview: null,
  };
  const error = await runInProcess({ ...options, triggeredBy, clock }, (message) => {
    if (message.kind === 'log') {
      options.debugLog('[task]');
      output.logs.push(message.entry);
    } else {
      output.outputFiles.push(message.file);
      output.outputBytes += message.file.bytes;
      output.outputPreview ??= message.preview;
    }
  });
  const endMs = clock.now();
  return {
    runId: options.runId,
    startedAt: new Date(startMs).toISOString(),
    finishedAt: new Date(endMs).toISOString(),
    durationMs: endMs - startMs,
    triggeredBy,
    status: error === null ? 'success' : error.startsWith(TIMED_OUT) ? 'timeout' : 'error',
    error,
    ...output,
  };
}

/** Answers what went wrong, or null. */
function runInProcess(
  options: RunOptions & { clock: Clock },
  onOutput: (message: Extract<Message, { kind: 'log' | 'file' }>) => void,
): Promise<string | null> {
  const { task, taskRoot, runId, triggeredBy, outputUrlBase, clock } = options;
  const { timeoutMs = DEFAULT_TIMEOUT_MS, signal } = options;
  const child = startNode(['-e', processSource], {
    // In the time zone by which it was started.
    env: { ...pickProgramEnv(), PORT: process.env.PORT, TZ: process.env.TZ },
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
  });
  children.set(child, task.id);
  const closing = new AbortController();

  return new Promise((resolve) => {
    let hasEnded = false;
    function finish(error: string | null): void {
      hasEnded = true;
      resolve(error);
    }
    // Also for what a script has left behind: it may go on until then.
    const cancelLimit = clock.after(timeoutMs, () => {
      finish(`${TIMED_OUT} after ${timeoutMs}ms`);
      endProcessTree(child, 'SIGKILL');
    });
    const stop = () => {
      finish(STOPPED);
      endProcessTree(child, 'SIGKILL');
    };
    signal?.addEventListener('abort', stop);
    if (signal?.aborted) stop();
    child.on('message', (message: Message) => {
      if (hasEnded) return;
      if (message.kind === 'done') finish(message.error);
      else if (message.kind === 'ask') void answer(message);
      else onOutput(message);
    });
    child.once('error', (error) => finish(error.message));
    // The end itself may be told before the last words that the script has sent.
    child.once('close', (code, signal) => {
      children.delete(child);
      closing.abort();
      cancelLimit();
      finish(`the task's process ended early (${signal ?? `code ${code}`})`);
    });
    const start = {
      taskId: task.id,
      name: task.name,
      code: task.code,
      runId,
      triggeredBy,
      outputDir: getTaskOutputDir(taskRoot, task.id),
      outputUrlBase: outputUrlBase ?? null,
      apiToken: getApiToken(),
    };
    // Where nothing has started, the events above tell it.
    child.send(start, () => {});
  });

  async function answer({ id, helper, prompt, options: wishes }: Extract<Message, { kind: 'ask' }>) {
    const askModel = options[helper];
    let reply: { text: string } | { error: string };
    try {
      if (!askModel) throw new Error(`kestrelbay.${helper} is not configured for this run`);
      const starter = triggeredBy === 'manual' ? 'user' : 'program';
      reply = { text: await runStartedBy(starter, () => askModel(prompt, wishes, closing.signal)) };
    } catch (error) {
      reply = { error: errorMessage(error) };
    }
    // The task may have ended meanwhile.
    if (child.connected) child.send({ id, ...reply }, () => {});
  }
}
