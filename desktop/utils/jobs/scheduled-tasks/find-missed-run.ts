import { type Clock, systemClock } from '#base/clock/clock.js';
import type { ScheduledTask } from '#shared/plans/scheduled-tasks.js';
import { toPastTime } from '#shared/values/recorded-times.js';
import { matchesCron, parseCron } from './cron-match.js';

/** Some tasks run once a year. */
const MOST_DAYS_BACK = 366;
/** The clock of the tasks ticks by the minute, and a run is noted once it has ended. */
const GRACE_MS = 2 * 60_000;

/** The ids of tasks that the clock has at hand since their minute has come: it runs them one after the other. */
export const tasksAtHand = new Set<string>();

/**
 * When the task was due last, if it has not run since: the application was closed, or the computer asleep. Null for tasks that
 * run more often than once a day, as the next run comes soon.
 */
export function findMissedRun(task: ScheduledTask, clock: Clock = systemClock): string | null {
  if (!task.effectiveEnabled || tasksAtHand.has(task.id)) return null;
  const due = findLatestDue(task.schedule, clock.now() - GRACE_MS);
  if (!due) return null;
  // The user may have started it just before, so that it was at work when its minute came.
  const known = [task.lastRunAt, task.runHistory[0]?.finishedAt, task.plannedSince, task.createdAt];
  const isSettled = known.some((time) => (toPastTime(time, clock) ?? -Infinity) >= due.getTime());
  return isSettled ? null : due.toISOString();
}

function findLatestDue(schedule: string, beforeMs: number): Date | undefined {
  try {
    const cron = parseCron(schedule);
    const [hour, minute] = [[...cron.hour], [...cron.minute]];
    if (hour.length * minute.length !== 1) return undefined;
    const before = new Date(beforeMs);
    const [year, month, day] = [before.getFullYear(), before.getMonth(), before.getDate()];
    for (let daysBack = 0; daysBack <= MOST_DAYS_BACK; daysBack += 1) {
      const time = new Date(year, month, day - daysBack, hour[0], minute[0]);
      if (time.getTime() <= beforeMs && matchesCron(cron, time)) return time;
    }
    return undefined;
  } catch {
    // A schedule that cannot be read never comes due.
    return undefined;
  }
}
