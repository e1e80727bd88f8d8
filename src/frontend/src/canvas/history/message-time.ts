import type { CanvasNode } from '#shared/graph/graph-records.js';
import { dayOf, localMinute } from '#shared/values/local-day.js';

/**
 * To the minute, by the user's clock: "yesterday" is theirs as well. Empty for what is no time. The assistant's submitter
 * recognises prefixes by this form.
 */
export function formatTimePrefix(time: string): string {
  return dayOf(time) && localMinute(time);
}

/** When a message was written, as "[2026-03-14 09:05] " before its text. */
export function nodeTimePrefix({ data }: CanvasNode): string {
  const time = data.timestamp ? formatTimePrefix(data.timestamp) : '';
  return time && `[${time}] `;
}

/** In the user's own form. Some nodes hold a time that already is: it stays as it is. */
export function formatLocalTime(time: unknown): string {
  const date = new Date(String(time));
  return Number.isNaN(date.getTime()) ? String(time) : date.toLocaleString();
}
