/*
 * Builds the outward form of a task field by field, so that inner marks such as `plannedSince` and
 * `startedFor` stay out, and adds the schedule in words.
 */
import type { PublicScheduledTask, ScheduledTask } from '#shared/plans/scheduled-tasks.js';
import { describeCron } from './cron-match.js';

/** A task as screens and models see it. */
export function publicScheduledTaskShape(
  task: ScheduledTask,
  { includeHistory = false } = {},
): PublicScheduledTask {
  // `||` turns an empty text or a duration of 0 into null as well. The newest run stands first in
  // the history, so its error is the last one.
  return {
    id: task.id,
    name: task.name,
    description: task.description,
    code: task.code,
    schedule: task.schedule,
    scheduleDescription: describeCron(task.schedule),
    enabled: Boolean(task.enabled),
    effectiveEnabled: task.effectiveEnabled,
    executionDisabled: task.executionDisabled,
    exposeHttp: Boolean(task.exposeHttp),
    createdAt: task.createdAt,
    updatedAt: task.updatedAt,
    lastRunAt: task.lastRunAt || null,
    lastRunStatus: task.lastRunStatus || null,
    lastRunDurationMs: task.lastRunDurationMs || null,
    lastRunError: task.runHistory?.[0]?.error || null,
    lastRunOutputPreview: task.lastRunOutputPreview || null,
    ...(includeHistory && { runHistory: task.runHistory ?? [] }),
  };
}
