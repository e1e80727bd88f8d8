import { join } from 'node:path';
import { type Clock, systemClock } from '../../../src/backend/base/clock/clock.js';
import type { DebugLog } from '../../../src/backend/base/debug-log.js';
import { cutText } from '../../../src/shared/cut-text.js';
import type { Settings } from '../../settings/settings.js';
import type { NotificationInput, NotificationStore } from '../notifications/notification-store.js';
import type { ScheduledRun, ScheduledTask, ScheduledTasksModule } from './scheduled-task-types.js';

type SchedulerStart = { started: boolean; alreadyRunning?: true };

type SchedulerOptions = {
  tasks: ScheduledTasksModule;
  settingsManager: Pick<Settings, 'getSettings'>;
  notificationStore: Pick<NotificationStore, 'addNotification'>;
  /** The folder of the profile's own files. */
  getProfileRoot: () => string;
  getPort: () => number;
  /** The model functions that a task's code may call. */
  llmHelpers: ReturnType<ScheduledTasksModule['createTaskLLMHelpers']>;
  debugLog: DebugLog;
  clock?: Clock;
};

declare global {
  /** Lets the route of the opt-in start the timers at once, without a restart. */
  var __kestrelbayEnsureScheduledTasksScheduler: (() => SchedulerStart) | undefined;
}

/** The clock of the user's scheduled tasks. It runs only once the user has allowed it, and catches nothing up. */
export function createTaskScheduler(options: SchedulerOptions) {
  const { tasks, settingsManager, notificationStore, getProfileRoot, getPort, llmHelpers, debugLog } =
    options;
  const { clock = systemClock } = options;
  /** Task id to the minute for which it was last started. */
  const firedThisMinute = new Map<string, number>();
  const store = tasks.createScheduledTaskStore({
    getProfileRoot,
    debugLog,
    isExecutionEnabled: isScheduledExecutionEnabled,
  });
  let schedulerStarted = false;

  function isScheduledExecutionEnabled(): boolean {
    return settingsManager.getSettings().scheduledTasksExecutionEnabled === true;
  }

  function ensureScheduledTasksScheduler(): SchedulerStart {
    if (schedulerStarted) return { started: true, alreadyRunning: true };
    const result = tasks.startScheduledTaskScheduler({
      tick,
      executionEnabled: isScheduledExecutionEnabled(),
    });
    schedulerStarted = 'started' in result;
    return { started: schedulerStarted };
  }

  async function tick(): Promise<void> {
    try {
      const now = clock.now();
      for (const task of await store.listTasks()) {
        if (!isDue(task, now)) continue;
        // Noted before the run, so that a failing task is not repeated within its minute.
        firedThisMinute.set(task.id, minuteOf(now));
        await runTask(task).catch(() => debugLog('[scheduled-tasks] run not recorded'));
      }
      forgetMinutesToCome();
    } catch {
      debugLog('[scheduled-tasks] tick failed');
    }
  }

  /** Ticks overlap while a task takes long, so a newer one may have started this task already. */
  function isDue({ id, enabled, schedule }: ScheduledTask, now: number): boolean {
    if (!enabled || (firedThisMinute.get(id) ?? 0) >= minuteOf(now)) return false;
    try {
      return tasks.matchesCron(tasks.parseCron(schedule), new Date(now));
    } catch {
      // A schedule that cannot be read never comes due.
      return false;
    }
  }

  async function runTask(task: ScheduledTask): Promise<void> {
    const run = await tasks.runScheduledTask({
      task,
      outputBaseDir: join(getProfileRoot(), 'scheduled-tasks-output'),
      runId: store.genRunId(),
      triggeredBy: 'schedule',
      ...llmHelpers,
      outputUrlBase: task.exposeHttp
        ? `http://127.0.0.1:${getPort()}/api/scheduled-tasks/${task.id}/output`
        : null,
      executionEnabled: isScheduledExecutionEnabled(),
      debugLog,
    });
    if ('disabled' in run) return;
    await store.appendRunHistory(task.id, run);
    notificationStore.addNotification(describeRun(task, run));
  }

  /** The clock was set back, and these tasks would wait until it has caught up. A slow tick still needs the past ones. */
  function forgetMinutesToCome(): void {
    const currentMinute = minuteOf(clock.now());
    for (const [id, minute] of firedThisMinute) {
      if (minute > currentMinute) firedThisMinute.delete(id);
    }
  }

  return { ensureScheduledTasksScheduler, tick };
}

function describeRun(task: ScheduledTask, run: ScheduledRun): NotificationInput {
  const name = task.name || 'Untitled task';
  if (run.status === 'success') {
    const preview = (run.outputPreview ?? '').replaceAll(/\s+/g, ' ').trim();
    return {
      type: 'scheduled_task_completed',
      title: `Scheduled Task Complete: ${name}`,
      message: shorten(preview) || `Scheduled task "${name}" finished`,
      targetView: 'scheduledTasks',
    };
  }
  return {
    type: 'scheduled_task_failed',
    title: `Scheduled Task Failed: ${name}`,
    message: run.error?.slice(0, 200) || `Scheduled task "${name}" ended with status ${run.status}`,
    targetView: 'scheduledTasks',
  };
}

function shorten(text: string): string {
  return text.length > 120 ? `${cutText(text, 120)}…` : text;
}

/** Whole minutes since the epoch, which begin with the local ones in every time zone. */
function minuteOf(timeMs: number): number {
  return Math.floor(timeMs / 60_000);
}
