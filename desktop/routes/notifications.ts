/*
 * Lists the notices from the shared `notificationStore` and marks or clears them, with the unread
 * count counted afresh for the answers that carry it.
 */
import { Router } from 'express';
import type { DebugLog } from '#base/debug-log.js';
import type { NotificationList } from '#shared/jobs/notifications.js';
import { notificationStore } from '../utils/jobs/notifications/notification-store.js';

export function createNotificationRoutes({ debugLog }: { debugLog: DebugLog }) {
  const router = Router();
  // The functions are taken off the store and called alone, so they must not rely on `this`.
  const { getNotifications, getUnreadCount, markRead, markAllRead, clearAll } = notificationStore;

  router.get('/notifications', (_req, res) => {
    res.json({
      notifications: getNotifications(),
      unreadCount: getUnreadCount(),
    } satisfies NotificationList);
  });

  /** Without an id marks every notice. */
  router.post('/notifications/mark-read', (req, res) => {
    const id: unknown = req.body?.id;
    // An empty text or 0 counts as no id too, and marks everything as read.
    if (id) markRead(id);
    else markAllRead();
    debugLog('[notifications] marked read');
    res.json({ ok: true, unreadCount: getUnreadCount() });
  });

  router.post('/notifications/clear', (_req, res) => {
    clearAll();
    debugLog('[notifications] cleared');
    res.json({ ok: true });
  });

  return router;
}
