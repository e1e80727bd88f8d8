import { createDateFormat } from '#lib/words/create-date-format.js';
import { formatAgo } from '#lib/words/format-times.js';
import { toDate } from '#shared/values/local-day.js';

const WEEK_MS = 7 * 24 * 60 * 60 * 1000;
const asDay = createDateFormat({ month: 'short', day: 'numeric' });
const asLongDay = createDateFormat({ dateStyle: 'full' });

/** Such as "3h ago", and the date of what is older than a week. */
export function formatTimeAgo(time: string | undefined): string {
  if (!time) return '';
  if (Date.now() - toDate(time).getTime() < WEEK_MS) return formatAgo(time);
  return asDay(toDate(time));
}

export function formatTodayLong(): string {
  return asLongDay(new Date());
}
