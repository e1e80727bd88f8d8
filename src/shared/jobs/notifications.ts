import type { JsonRecord } from '../values/unknown-values.js';

/** The type of notices about files that could not be read. They are the only ones that windows also show at once. */
export const DAMAGE_NOTICE = 'data_damaged';

/** Of imports that the application's end has cut short. Each stands for itself. */
export const UNFINISHED_IMPORT_NOTICE = 'import_unfinished';

/** A short notice for the user, as the server keeps it and the notification panel shows it. */
export type AppNotification = {
  id: string;
  /** What happened, such as "job_completed". */
  type?: string;
  title?: string;
  message?: string;
  /** Id of the view that the notice leads to. */
  targetView: string;
  /** ISO time. */
  createdAt: string;
  read: boolean;
  /** Stays when the list is cleared or full. */
  pinned: boolean;
  actions: { id: string; label: string; primary?: boolean }[];
  meta: JsonRecord | null;
};

export type NotificationList = { notifications: AppNotification[]; unreadCount: number };
