import { noticeTimeZone } from '#base/clock/alarm.js';
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import type { ScheduledTask, TaskRunAnswer, TaskRunEntry } from '#shared/plans/scheduled-tasks.js';
import { cutText, shortenText } from '#shared/texts/cut-text.js';
import { MINUTE_MS } from '#shared/values/durations.js';
import { toPastTime } from '#shared/values/recorded-times.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { Settings } from '../../../settings/settings.js';
import type { Errands } from '../errands/errands.js';
import type { NotificationInput, NotificationStore } from '../notifications/notification-store.js';
import { matchesCron, parseCron } from './cron-match.js';
import { isExecutionEnabled, isScheduledExecutionAllowed } from './execution-gate.js';
import { tasksAtHand } from './find-missed-run.js';
import { createScheduledTaskStore } from './scheduled-task-store.js';
import { type AskModel, nameRun, runScheduledTask } from './task-runner.js';

type SchedulerStart = { started: boolean; alreadyRunning?: true };

type SchedulerOptions = {
  settingsManager: Pick<Settings, 'getSettings'>;
  notificationStore: Pick<NotificationStore, 'addNotification'>;
  /** The folder of the profile's own files. */
  getProfileRoot: () => string;
  getPort: () => number;
  /** The model functions that a task's code may call. */
  llmHelpers: { localLLM: AskModel; llm: AskModel };
  errands: Pick<Errands, 'run'>;
  debugLog: DebugLog;
  clock?: Clock;
};

declare global {
  /** Lets the route of the opt-in start the timers at once, without a restart. */
  var __kestrelbayEnsureScheduledTasksScheduler: (() => SchedulerStart) | undefined;
}

/** The clock of the user's scheduled tasks. It runs only once the user has allowed it, and catches nothing up. */
export function createTaskScheduler(options: SchedulerOptions) {
  const { settingsManager, notificationStore, getProfileRoot, getPort, llmHelpers, errands, debugLog } =
    options;
  const { clock = systemClock } = options;
  /** Task id to the minute for which it was last started. */
  const firedThisMinute = new Map<string, number>();
  const store = createScheduledTaskStore({ getProfileRoot, settingsManager, clock });
  let schedulerStarted = false;
  let lastTickMinute = 0;

  function ensureScheduledTasksScheduler(): SchedulerStart {
    if (schedulerStarted) return { started: true, alreadyRunning: true };
    schedulerStarted = isScheduledExecutionAllowed(isExecutionEnabled(settingsManager));
    if (schedulerStarted) {
      // Soon after the start, then by the minute, until the process ends.
      setTimeout(tick, MINUTE_MS / 2).unref();
      setInterval(tick, MINUTE_MS).unref();
    }
    return { started: schedulerStarted };
  }

  async function tick(): Promise<void> {
    try {
      noticeTimeZone();
      const minute = minuteOf(clock.now());
      // The timer drifts, and now and then steps over a minute. Longer gaps are the computer's sleep.
      const minutes = minute - lastTickMinute === 2 ? [minute - 1, minute] : [minute];
      lastTickMinute = minute;
      const isWanted = (task: ScheduledTask) => minutes.some((candidate) => isDue(task, candidate));
      const wanted = (await store.listTasks()).filter(isWanted);
      for (const { id } of wanted) tasksAtHand.add(id);
      try {
        for (const { id } of wanted) {
          // Those before it may have taken minutes, in which the user may have changed, disarmed or run it.
          const task = await store.getTask(id);
          if (task && isWanted(task)) await runFor(task, minute);
        }
      } finally {
        for (const { id } of wanted) tasksAtHand.delete(id);
      }
      forgetMinutesToCome();
    } catch {
      debugLog('[scheduled-tasks] tick failed');
    }
  }

  async function runFor(task: ScheduledTask, minute: number): Promise<void> {
    // Noted before the run, so that a failing task is not repeated within its minute.
    firedThisMinute.set(task.id, minute);
    const startedFor = new Date(minute * MINUTE_MS).toISOString();
    await store.noteStart(task.id, startedFor).catch(() => debugLog('[scheduled-tasks] start not noted'));
    await runTask(task).catch(() => debugLog('[scheduled-tasks] run not recorded'));
  }

  /**
   * Ticks overlap while a task takes long, so a newer one may have started this task already. So may the user, or the
   * application before it was restarted.
   */
  function isDue(task: ScheduledTask, minute: number): boolean {
    const { id, startedFor, lastRunAt } = task;
    const runMinutes = [startedFor, lastRunAt].map((time) => minuteOf(toPastTime(time, clock) ?? 0));
    const lastMinute = Math.max(...runMinutes, firedThisMinute.get(id) ?? 0);
    if (!task.effectiveEnabled || lastMinute >= minute) return false;
    try {
      return matchesCron(parseCron(task.schedule), new Date(minute * MINUTE_MS));
    } catch {
      // A schedule that cannot be read never comes due.
      return false;
    }
  }

  /** One that the user has just started is not run twice. */
  function runTask(task: ScheduledTask): Promise<TaskRunAnswer | null> {
    return errands.run(nameRun(task), ({ signal }) => runAndTell(task, signal), { endsWithPart: true });
  }

  async function runAndTell(task: ScheduledTask, signal: AbortSignal): Promise<TaskRunAnswer | null> {
    const run = await runScheduledTask({
      task,
      taskRoot: getProfileRoot(),
      runId: store.genRunId(),
      triggeredBy: 'schedule',
      ...llmHelpers,
      outputUrlBase: task.exposeHttp
        ? `http://127.0.0.1:${getPort()}/api/scheduled-tasks/${task.id}/output`
        : null,
      signal,
      executionEnabled: isExecutionEnabled(settingsManager),
      debugLog,
      clock,
    });
    if ('disabled' in run) return null;
    let lossReason: string | undefined;
    try {
      // Whoever has deleted it meanwhile has ended it, too.
      if (!(await store.appendRunHistory(task.id, run))) return { run };
    } catch (error) {
      debugLog('[scheduled-tasks] run not recorded');
      lossReason = errorMessage(error);
    }
    // The only trace of a run that could not be recorded.
    const notice = describeRun(task, run);
    const message = lossReason
      ? `${notice.message} — missing in the task's history: ${lossReason}`
      : notice.message;
    notificationStore.addNotification({ ...notice, message });
    return { run };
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

function describeRun(task: ScheduledTask, run: TaskRunEntry): NotificationInput {
  const name = task.name || 'Untitled task';
  if (run.status === 'success') {
    const preview = (run.outputPreview ?? '').replaceAll(/\s+/g, ' ').trim();
    return {
      type: 'scheduled_task_completed',
      title: `Scheduled Task Complete: ${name}`,
      message: shortenText(preview, 120) || `Scheduled task "${name}" finished`,
      targetView: 'scheduledTasks',
    };
  }
  return {
    type: 'scheduled_task_failed',
    title: `Scheduled Task Failed: ${name}`,
    message: cutText(run.error ?? '', 200) || `Scheduled task "${name}" ended with status ${run.status}`,
    targetView: 'scheduledTasks',
  };
}

/** Whole minutes since the epoch, which begin with the local ones in every time zone. */
function minuteOf(timeMs: number): number {
  return Math.floor(timeMs / MINUTE_MS);
}
