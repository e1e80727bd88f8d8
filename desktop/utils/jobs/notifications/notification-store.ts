import { type Clock, systemClock } from '#base/clock/clock.js';
import type { AppNotification } from '#shared/jobs/notifications.js';
import { countOf } from '#shared/texts/count-of.js';
import { isRecent } from '#shared/values/recorded-times.js';
import { apiFetch } from '../../system/http/api-fetch.js';
import { countPendingKeystones } from './pending-keystones.js';

export type NotificationInput = Partial<Omit<AppNotification, 'id' | 'createdAt' | 'read'>>;
export type NotificationStore = ReturnType<typeof createNotificationStore>;

/** They tell of work that comes again and again, or how things stand. Who has not read one needs only the next. */
const REPLACED_BY_NEXT = new Set([
  'backup_completed',
  'backup_failed',
  'distillation_done',
  'job_completed',
  'job_failed',
  'keystone_audit',
  'keystone_mined',
  'news-scan-complete',
  'news-scan-failed',
  'nightly_missed',
  'nightly_ran',
  'pending_keystones',
  'scheduled_task_completed',
  'scheduled_task_failed',
]);
const MAX_NOTIFICATIONS = 50;
const NUDGE_INTERVAL_MS = 60 * 60 * 1000;
const FIRST_NUDGE_DELAY_MS = 2 * 60 * 1000;
const REMINDER_WINDOW_MS = 24 * 60 * 60 * 1000;

/** The short notices for the user, newest first. In memory only: every start begins with an empty list. */
export function createNotificationStore({
  clock = systemClock,
  callApi = apiFetch,
}: {
  clock?: Clock;
  callApi?: (path: string) => Promise<Response>;
} = {}) {
  let notifications: AppNotification[] = [];
  let lastId = 0;
  let stopHourlyNudge = () => {};
  let tellOfNotice = () => {};
  /** By the ids of the notices: what happens when the user clears them away. */
  const clearings = new Map<string, () => void>();

  /** Answers the record in the list itself, so later changes show through it. */
  function addNotification(input: NotificationInput, onCleared?: () => void): AppNotification {
    lastId += 1;
    const notification: AppNotification = {
      id: String(lastId),
      type: input.type,
      title: input.title,
      message: input.message,
      targetView: input.targetView || 'home',
      createdAt: new Date(clock.now()).toISOString(),
      read: false,
      pinned: Boolean(input.pinned),
      actions: input.actions ?? [],
      meta: input.meta ?? null,
    };
    if (onCleared) clearings.set(notification.id, onCleared);
    notifications = [notification, ...notifications.filter((each) => !isOutdated(each, notification))];
    if (notifications.length > MAX_NOTIFICATIONS) dropOldest();
    tellOfNotice();
    return notification;
  }

  function isOutdated({ type, title, read }: AppNotification, next: AppNotification): boolean {
    return !read && type === next.type && title === next.title && REPLACED_BY_NEXT.has(type ?? '');
  }

  function dropOldest(): void {
    const pinned = notifications.filter((each) => each.pinned);
    const others = notifications.filter((each) => !each.pinned);
    notifications = [...pinned, ...others.slice(0, Math.max(0, MAX_NOTIFICATIONS - pinned.length))];
  }

  function getNotifications(): AppNotification[] {
    return notifications;
  }

  function getUnreadCount(): number {
    return notifications.filter((each) => !each.read).length;
  }

  function markRead(id: unknown): void {
    const notification = notifications.find((each) => each.id === id);
    if (notification) notification.read = true;
  }

  function markAllRead(): void {
    for (const notification of notifications) notification.read = true;
  }

  function removeById(id: string): void {
    notifications = notifications.filter((each) => each.id !== id);
  }

  /** Pinned notices stay. */
  function clearAll(): void {
    for (const { id, pinned } of notifications) {
      if (pinned) continue;
      clearings.get(id)?.();
      clearings.delete(id);
    }
    notifications = notifications.filter((each) => each.pinned);
  }

  /** Reminds the user of keystones that wait for review: soon after the start, then every hour. */
  function startNudgeTimer(): void {
    stopHourlyNudge();
    clock.after(FIRST_NUDGE_DELAY_MS, runNudgeChecks);
    scheduleHourlyNudge();
  }

  function scheduleHourlyNudge(): void {
    stopHourlyNudge = clock.after(NUDGE_INTERVAL_MS, () => {
      scheduleHourlyNudge();
      void runNudgeChecks();
    });
  }

  async function runNudgeChecks(): Promise<void> {
    if (hasRecentNotification('pending_keystones', REMINDER_WINDOW_MS)) return;
    const count = await countPendingKeystones(callApi);
    if (count === 0) return;
    addNotification({
      type: 'pending_keystones',
      title: 'Pending Keystones',
      message: `You have ${countOf(count, 'keystone')} awaiting review`,
      targetView: 'keystones',
    });
  }

  function hasRecentNotification(type: string, windowMs: number): boolean {
    return notifications.some(
      (each) => each.type === type && isRecent(Date.parse(each.createdAt), windowMs, clock.now()),
    );
  }

  return {
    /** Hears of each new one from now on. */
    onNotification(listener: () => void): void {
      tellOfNotice = listener;
    },
    addNotification,
    getNotifications,
    getUnreadCount,
    markRead,
    markAllRead,
    removeById,
    clearAll,
    startNudgeTimer,
  };
}

/** The list of this process, to which every feature adds. */
export const notificationStore = createNotificationStore();
