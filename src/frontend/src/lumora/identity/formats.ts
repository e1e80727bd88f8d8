import { formatClock, formatDay, formatMoment } from '#lib/words/format-times.js';
import { DAY_MS } from '#shared/values/durations.js';

/** As in "Dec 26, 2026, 07:28 PM". What is no time is shown as it stands. */
export function formatIdentityDate(time: string | null | undefined): string {
  return time ? formatMoment(time) : 'Unknown date';
}

/** The longer ago a conversation was, the less exact. Days are counted as full ones, not by the calendar. */
export function formatChatTime(time: string | null | undefined): string {
  const date = new Date(time || Number.NaN);
  if (Number.isNaN(date.getTime())) return '';
  const now = new Date();
  if (date.toDateString() === now.toDateString()) return `Today ${formatClock(time)}`;
  const days = Math.floor((now.getTime() - date.getTime()) / DAY_MS);
  if (days === 1) return `Yesterday ${formatClock(time)}`;
  if (days < 7) return `${days}d ago`;
  return formatDay(time);
}
