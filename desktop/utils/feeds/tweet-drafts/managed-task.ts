import type { DebugLog } from '#base/debug-log.js';
import type { ManagedTweetTask, TweetsProfile } from '#shared/writing/tweet-drafts.js';
import type { ScheduledTaskStore } from '../../jobs/scheduled-tasks/scheduled-task-store.js';
import { MANAGED_TASK_CODE } from './managed-task-code.js';

const MANAGED_TASK_NAME = 'Tweets — daily draft';
const MANAGED_TASK_DESCRIPTION =
  "Auto-managed by Content → Tweets. Reads your Tweets profile at runtime and asks Lumora for a draft on the cadence you set. Don't edit by hand — changes will be overwritten the next time you save your Tweets config.";

const DAYS_OF_WEEK: Record<TweetsProfile['cadence'], string> = {
  daily: '*',
  threeTimesWeek: '1,3,5',
  weekly: '0',
};

type Schedule = Pick<TweetsProfile, 'cadence' | 'scheduleTime' | 'scheduledTaskId'>;

/**
 * Makes the task that has drafts written follow the profile, and answers its id. It never runs before the user has
 * switched it on under the scheduled tasks. Null when the task could not be stored: the profile is worth saving alone.
 */
export async function syncManagedTask(
  { cadence, scheduleTime, scheduledTaskId }: Schedule,
  { store, debugLog }: { store: ScheduledTaskStore; debugLog: DebugLog },
): Promise<string | null> {
  const fields = {
    name: MANAGED_TASK_NAME,
    description: MANAGED_TASK_DESCRIPTION,
    code: MANAGED_TASK_CODE,
    schedule: cadenceToCron(cadence, scheduleTime),
    enabled: false,
  };
  try {
    const updated = scheduledTaskId && (await store.updateTask(scheduledTaskId, fields));
    return (updated || (await store.createTask({ ...fields, exposeHttp: false }))).id;
  } catch {
    debugLog('[tweet-drafts] scheduled task not stored');
    return null;
  }
}

export async function findManagedTask(
  { scheduledTaskId }: Pick<TweetsProfile, 'scheduledTaskId'>,
  store: ScheduledTaskStore,
): Promise<ManagedTweetTask | null> {
  const task = scheduledTaskId && (await store.getTask(scheduledTaskId));
  if (!task) return null;
  const { runHistory, ...managedTask } = task;
  return managedTask;
}

/** An update of the application may have brought another program than the one that is stored. */
export function isStale({ code }: Pick<ManagedTweetTask, 'code'>): boolean {
  return code !== MANAGED_TASK_CODE;
}

/** The time may be one that no clock shows, such as 25:75. */
export function cadenceToCron(cadence: TweetsProfile['cadence'], scheduleTime: string): string {
  const [hour = 9, minute = 0] = scheduleTime.split(':').map(Number);
  return `${Math.min(minute, 59)} ${Math.min(hour, 23)} * * ${DAYS_OF_WEEK[cadence]}`;
}
