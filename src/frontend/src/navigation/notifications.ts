import {
  ArchiveRestore,
  Bell,
  CircleCheck,
  CircleX,
  Download,
  type LucideIcon,
  Repeat,
  Sun,
} from 'lucide-react';
import { ownValue } from '../../../shared/records.js';

type NotificationStyle = { icon: LucideIcon; colour: string; dot: string };

const RED = { colour: 'text-red-400', dot: '#F87171' };
const EMERALD = { colour: 'text-emerald-400', dot: '#34D399' };
const AMBER = { colour: 'text-amber-400', dot: '#FBBF24' };

const STYLES: Record<string, NotificationStyle> = {
  job_failed: { icon: CircleX, ...RED },
  nightly_ran: { icon: Repeat, colour: 'text-violet-400', dot: '#A78BFA' },
  pending_keystones: { icon: Sun, ...AMBER },
  job_completed: { icon: CircleCheck, ...EMERALD },
  backup_completed: { icon: ArchiveRestore, ...EMERALD },
  backup_failed: { icon: ArchiveRestore, ...RED },
  update_available: { icon: Download, colour: 'text-teal-400', dot: '#2DD4BF' },
  'news-scan-complete': { icon: CircleCheck, ...EMERALD },
  'news-scan-failed': { icon: CircleX, ...RED },
};

export function notificationStyle(type = ''): NotificationStyle {
  if (type.startsWith('nudge_')) return { icon: Sun, ...AMBER };
  return ownValue(STYLES, type) ?? { icon: Bell, colour: 'text-sky-400', dot: '#38BDF8' };
}

export function formatNotificationTime(createdAt: string): string {
  const minutes = Math.floor((Date.now() - Date.parse(createdAt)) / 60_000);
  if (minutes < 1) return 'just now';
  if (minutes < 60) return `${minutes}m ago`;
  if (minutes < 24 * 60) return `${Math.floor(minutes / 60)}h ago`;
  return `${Math.floor(minutes / (24 * 60))}d ago`;
}
