import { formatAgo, formatDay } from '#lib/words/format-times.js';

const MONTH_MS = 30 * 24 * 60 * 60_000;

/** "5m ago" for a month, then the day itself. */
export function formatRelative(time: string | null | undefined): string {
  const date = new Date(time ?? '');
  return Date.now() - date.getTime() >= MONTH_MS ? formatDay(time) : formatAgo(time);
}
