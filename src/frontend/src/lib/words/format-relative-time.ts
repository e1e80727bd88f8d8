import { MINUTE_MS } from '#shared/values/durations.js';

const MINUTES_OF = { hour: 60, day: 24 * 60, month: 30 * 24 * 60, year: 12 * 30 * 24 * 60 };

/** How long ago something was: "just now", "5m ago" or "3mo ago"; "never" without a time. */
export function formatRelativeTime(time: string | number | null | undefined): string {
  const minutes = Math.floor((Date.now() - new Date(time ?? Number.NaN).getTime()) / MINUTE_MS);
  if (!time || Number.isNaN(minutes)) return 'never';
  if (minutes < 1) return 'just now';
  if (minutes < MINUTES_OF.hour) return `${minutes}m ago`;
  if (minutes < MINUTES_OF.day) return `${Math.floor(minutes / MINUTES_OF.hour)}h ago`;
  if (minutes < MINUTES_OF.month) return `${Math.floor(minutes / MINUTES_OF.day)}d ago`;
  if (minutes < MINUTES_OF.year) return `${Math.floor(minutes / MINUTES_OF.month)}mo ago`;
  return `${Math.floor(minutes / MINUTES_OF.year)}y ago`;
}
