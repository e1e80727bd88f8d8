import { useEffect, useRef, useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { loadAnswer, reloadAnswers, setAnswer, useAnswer } from '#lib/server/use-answer.js';
import { showToast } from '#lib/window/toast.js';
import { type AppNotification, DAMAGE_NOTICE, type NotificationList } from '#shared/jobs/notifications.js';

const PATH = '/api/notifications';
const NOTIFICATION_POLL_MS = 30_000;
const DAMAGE_TOAST_MS = 20_000;

/** The server's notices. Failures go unmentioned: what is on screen stays until the next answer. */
export function useNotifications() {
  const { data } = useAnswer<NotificationList>(PATH, { everyMs: NOTIFICATION_POLL_MS });
  const [newIds, setNewIds] = useState<string[]>([]);
  const shownIds = useRef(new Set<string>());
  useEffect(() => showDamage(data?.notifications ?? [], shownIds.current), [data]);

  /** The list is read once it is seen; what was new in it stays marked until `leave`. */
  const open = async () => {
    try {
      const { notifications } = await loadAnswer<NotificationList>(PATH);
      setNewIds(notifications.filter(({ read }) => !read).map(({ id }) => id));
      await sendJson('POST', '/api/notifications/mark-read');
      setAnswer<NotificationList>(PATH, () => ({
        notifications: notifications.map((notification) => ({ ...notification, read: true })),
        unreadCount: 0,
      }));
    } catch {
      // They stay unread.
    }
  };
  const leave = () => setNewIds([]);

  const clear = async () => {
    try {
      await sendJson('POST', '/api/notifications/clear');
      await reloadAnswers(PATH);
    } catch {
      // They stay listed.
    }
  };

  const { notifications = [], unreadCount = 0 } = data ?? {};
  const isNew = (id: string) => newIds.includes(id);
  return { notifications, unreadCount, isNew, open, leave, clear };
}

/** Who misses their projects must not have to look for the reason. */
function showDamage(notifications: AppNotification[], shownIds: Set<string>): void {
  for (const { id, type, read, title, message } of notifications) {
    if (type !== DAMAGE_NOTICE || read || shownIds.has(id)) continue;
    shownIds.add(id);
    showToast(`${title}. ${message}`, DAMAGE_TOAST_MS, 'error');
  }
}
