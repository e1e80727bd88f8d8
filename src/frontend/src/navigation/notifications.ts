/*
 * Gives a notice its icon and colour by its type, and explains its title where there is something
 * to explain. A type that is not known still gets a style, so callers need no fallback.
 */
import {
  ArchiveRestore,
  Bell,
  CircleCheck,
  CircleX,
  Download,
  type LucideIcon,
  Repeat,
  Sun,
  TriangleAlert,
} from 'lucide-react';
import { explainJobNotice } from '#shared/jobs/job-names.js';
import { DAMAGE_NOTICE, UNFINISHED_IMPORT_NOTICE } from '#shared/jobs/notifications.js';
import { ownValue } from '#shared/values/unknown-values.js';

type NotificationStyle = { icon: LucideIcon; colour: string };

/**
 * Keys must match the type letter for letter, underscores and hyphens included. As any string is
 * allowed as a key, the compiler does not notice a misspelt one; its notices would just get the
 * plain bell.
 */
const STYLES: Record<string, NotificationStyle> = {
  job_failed: { icon: CircleX, colour: 'text-bad' },
  [UNFINISHED_IMPORT_NOTICE]: { icon: CircleX, colour: 'text-bad' },
  nightly_ran: { icon: Repeat, colour: 'text-violet-400' },
  pending_keystones: { icon: Sun, colour: 'text-sun' },
  job_completed: { icon: CircleCheck, colour: 'text-good' },
  backup_completed: { icon: ArchiveRestore, colour: 'text-good' },
  backup_failed: { icon: ArchiveRestore, colour: 'text-bad' },
  [DAMAGE_NOTICE]: { icon: TriangleAlert, colour: 'text-bad' },
  update_available: { icon: Download, colour: 'text-teal-400' },
  'news-scan-complete': { icon: CircleCheck, colour: 'text-good' },
  'news-scan-failed': { icon: CircleX, colour: 'text-bad' },
};

/** What a title means, where the screen that it leads to has another word for it. */
export function explainTitle(title = ''): string | undefined {
  // Lumora has keystones of her own, on another screen.
  return title === 'Pending Keystones' ? 'About you' : explainJobNotice(title);
}

export function notificationStyle(type = ''): NotificationStyle {
  // Tested before the table, so a new type with this prefix needs no entry there.
  if (type.startsWith('nudge_')) return { icon: Sun, colour: 'text-sun' };
  return ownValue(STYLES, type) ?? { icon: Bell, colour: 'text-info' };
}
