import { useCallback, useEffect, useState } from 'react';
import type { AppNotification, NotificationList } from '../../../shared/notifications.js';
import { getJson, sendJson } from '../lib/api.js';

const NOTIFICATION_POLL_MS = 30_000;

/** The server's notices. Failures go unmentioned: what is on screen stays until the next answer. */
export function useNotifications() {
  const [notifications, setNotifications] = useState<AppNotification[]>([]);
  const [unreadCount, setUnreadCount] = useState(0);

  useEffect(() => {
    const load = async () => {
      try {
        const answer = await getJson<NotificationList>('/api/notifications');
        setNotifications(answer.notifications);
        setUnreadCount(answer.unreadCount);
      } catch {
        // Tried again with the next poll.
      }
    };
    void load();
    const timer = setInterval(load, NOTIFICATION_POLL_MS);
    return () => clearInterval(timer);
  }, []);

  const markRead = useCallback(async () => {
    try {
      await sendJson('POST', '/api/notifications/mark-read');
      setUnreadCount(0);
      setNotifications((list) => list.map((notification) => ({ ...notification, read: true })));
    } catch {
      // They stay unread.
    }
  }, []);

  const clear = useCallback(async () => {
    try {
      await sendJson('POST', '/api/notifications/clear');
      setUnreadCount(0);
      setNotifications([]);
    } catch {
      // They stay listed.
    }
  }, []);

  return { notifications, unreadCount, markRead, clear };
}
