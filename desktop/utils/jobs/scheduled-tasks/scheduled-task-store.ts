import { join } from 'node:path';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { createJsonFile } from '#base/files/json-file.js';
import { listWithDefaults } from '#base/files/with-defaults.js';
import type { ScheduledTask, TaskRunEntry } from '#shared/plans/scheduled-tasks.js';
import { cutText } from '#shared/texts/cut-text.js';
import { TEXT_LIMITS } from '#shared/texts/text-limits.js';
import { randomLetters } from '#shared/values/random-id.js';
import { isRecord } from '#shared/values/unknown-values.js';
import type { Settings } from '../../../settings/settings.js';
import { readGivenText } from '../../system/http/given-text.js';
import { isExecutionEnabled, isScheduledExecutionAllowed } from './execution-gate.js';
import { endRunningTasks } from './task-runner.js';

export type ScheduledTaskStore = ReturnType<typeof createScheduledTaskStore>;

/** What is on disk. Whether the task may run is told anew at each read. */
type StoredTask = Omit<ScheduledTask, 'executionDisabled' | 'effectiveEnabled'>;
type TaskFile = { version: 1; tasks: StoredTask[] };

/** What can be set of a task, as requests and models send it. */
export type TaskFields = {
  name?: unknown;
  description?: unknown;
  code?: unknown;
  schedule?: unknown;
  enabled?: unknown;
  exposeHttp?: unknown;
};

type StoreOptions = {
  /** Asked at each use. */
  getProfileRoot: () => string;
  /** Knows whether the user allows such programs at all. */
  settingsManager: Pick<Settings, 'getSettings'>;
  clock?: Clock;
};

export const MAX_TASKS = 50;
const MAX_HISTORY = 20;
const DAILY_AT_SIX = '0 6 * * *';

const DEFAULTS: StoredTask = {
  id: '',
  name: 'Untitled task',
  description: '',
  code: '',
  schedule: DAILY_AT_SIX,
  enabled: false,
  exposeHttp: false,
  createdAt: '',
  updatedAt: '',
  plannedSince: '',
  startedFor: null,
  lastRunAt: null,
  lastRunStatus: null,
  lastRunDurationMs: null,
  lastRunOutputPreview: null,
  runHistory: [],
};

/** The scheduled tasks of a profile, in one file. Whoever needs them makes a store: all see each other's changes. */
export function createScheduledTaskStore({
  getProfileRoot,
  settingsManager,
  clock = systemClock,
}: StoreOptions) {
  const now = () => new Date(clock.now()).toISOString();
  const newId = (kind: string) => `${kind}_${clock.now().toString(36)}_${randomLetters(5)}`;

  async function listTasks(): Promise<ScheduledTask[]> {
    const { tasks } = await openFile().read();
    return tasks.map(describeExecution);
  }

  async function getTask(id: string): Promise<ScheduledTask | null> {
    return (await listTasks()).find((task) => task.id === id) ?? null;
  }

  async function createTask(fields: TaskFields): Promise<ScheduledTask> {
    const createdAt = now();
    const task: StoredTask = {
      ...DEFAULTS,
      id: newId('task'),
      name: readName(fields),
      description: readDescription(fields),
      code: readText(fields, 'code'),
      schedule: readSchedule(fields),
      enabled: Boolean(fields.enabled),
      exposeHttp: Boolean(fields.exposeHttp),
      createdAt,
      updatedAt: createdAt,
      plannedSince: createdAt,
    };
    await openFile().update(({ tasks }) => {
      if (tasks.length >= MAX_TASKS) throw new Error(`scheduled-task limit reached (${MAX_TASKS})`);
      return { version: 1, tasks: [...tasks, task] };
    });
    return describeExecution(task);
  }

  /** Changes what `choose` answers, given the task as it is. Null when there is no such task. */
  function updateTask(
    id: string,
    choose: TaskFields | ((task: StoredTask) => TaskFields),
  ): Promise<ScheduledTask | null> {
    return changeTask(id, (task) => {
      const fields = typeof choose === 'function' ? choose(task) : choose;
      const changes = {
        ...('name' in fields && { name: readName(fields) }),
        ...('description' in fields && { description: readDescription(fields) }),
        ...('code' in fields && { code: readText(fields, 'code') }),
        ...('schedule' in fields && { schedule: readSchedule(fields) }),
        ...('enabled' in fields && { enabled: Boolean(fields.enabled) }),
        ...('exposeHttp' in fields && { exposeHttp: Boolean(fields.exposeHttp) }),
      };
      const { schedule, enabled } = { ...task, ...changes };
      const isPlannedAnew = schedule !== task.schedule || enabled !== task.enabled;
      return isPlannedAnew ? { ...changes, plannedSince: now() } : changes;
    });
  }

  /** To be called before a run by the clock: if the application ends meanwhile, nothing else tells of it. */
  function noteStart(id: string, startedFor: string): Promise<ScheduledTask | null> {
    return changeTask(id, () => ({ startedFor }));
  }

  /** To be called when the user allows tasks to run: what was due before that was not missed. */
  async function planAnew(): Promise<void> {
    const plannedSince = now();
    await openFile().update(({ tasks }) => ({
      version: 1,
      tasks: tasks.map((task) => ({ ...task, plannedSince })),
    }));
  }

  /** The task may have been changed or deleted while it ran. */
  function appendRunHistory(id: string, run: TaskRunEntry): Promise<ScheduledTask | null> {
    return changeTask(id, ({ runHistory }) => ({
      lastRunAt: run.startedAt,
      lastRunStatus: run.status,
      lastRunDurationMs: run.durationMs,
      lastRunOutputPreview: run.outputPreview || null,
      runHistory: [run, ...runHistory].slice(0, MAX_HISTORY),
    }));
  }

  /** What the task has written stays, and what still runs of it ends. False when there is no such task. */
  async function deleteTask(id: string): Promise<boolean> {
    const isDeleted = (await replaceTask(id, () => [])) !== null;
    // Its Stop button goes with it.
    if (isDeleted) endRunningTasks(id);
    return isDeleted;
  }

  async function changeTask(
    id: string,
    change: (task: StoredTask) => Partial<StoredTask>,
  ): Promise<ScheduledTask | null> {
    const tasks = await replaceTask(id, (task) => [{ ...task, ...change(task), updatedAt: now() }]);
    const changed = tasks?.find((task) => task.id === id);
    return changed ? describeExecution(changed) : null;
  }

  /** All tasks afterwards. Null when there is no such task: nothing is written then. */
  async function replaceTask(
    id: string,
    replace: (task: StoredTask) => StoredTask[],
  ): Promise<StoredTask[] | null> {
    try {
      const { tasks } = await openFile().update((file) => {
        if (!file.tasks.some((task) => task.id === id)) throw new UnknownTask();
        return { version: 1, tasks: file.tasks.flatMap((task) => (task.id === id ? replace(task) : [task])) };
      });
      return tasks;
    } catch (error) {
      if (error instanceof UnknownTask) return null;
      throw error;
    }
  }

  function openFile() {
    return createJsonFile<TaskFile>({
      path: join(getProfileRoot(), 'scheduled-tasks.json'),
      parse: parseTaskFile,
      empty: () => ({ version: 1, tasks: [] }),
    });
  }

  function describeExecution(task: StoredTask): ScheduledTask {
    const isAllowed = isScheduledExecutionAllowed(isExecutionEnabled(settingsManager));
    return { ...task, executionDisabled: !isAllowed, effectiveEnabled: isAllowed && task.enabled };
  }

  return {
    listTasks,
    getTask,
    createTask,
    updateTask,
    deleteTask,
    noteStart,
    planAnew,
    appendRunHistory,
    genRunId: () => newId('run'),
  };
}

class UnknownTask extends Error {}

function parseTaskFile(value: unknown): TaskFile {
  if (!isRecord(value) || !Array.isArray(value.tasks)) throw new Error('Not a list of tasks');
  const tasks = listWithDefaults(value.tasks, DEFAULTS);
  // Older versions knew only of the last change.
  return {
    version: 1,
    tasks: tasks.map((task) => ({ ...task, plannedSince: task.plannedSince || task.updatedAt })),
  };
}

function readName(fields: TaskFields): string {
  return cutText(readText(fields, 'name'), TEXT_LIMITS.taskName) || DEFAULTS.name;
}

function readDescription(fields: TaskFields): string {
  return cutText(readText(fields, 'description'), TEXT_LIMITS.taskDescription);
}

function readSchedule(fields: TaskFields): string {
  return readText(fields, 'schedule') || DEFAULTS.schedule;
}

function readText(fields: TaskFields, name: keyof TaskFields): string {
  return fields[name] ? (readGivenText(fields, name) ?? '') : '';
}
