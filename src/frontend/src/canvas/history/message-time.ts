import type { CanvasNode } from '#shared/graph/graph-records.js';
import { dayOf, localMinute, startsWithDay, toDate } from '#shared/values/local-day.js';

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

/** For a model, by the user's clock and in the same form on every computer. */
export function formatLocalTime(time: unknown): string {
  return writeTime(time, localMinute);
}

export function formatIsoTime(time: unknown): string {
  return writeTime(time, (text) => toDate(text).toISOString());
}

/** Older nodes hold times in the form of their computer, where nobody can tell the month from the day: these stay as they are. */
function writeTime(time: unknown, write: (text: string) => string): string {
  const text = String(time);
  return startsWithDay(text) && dayOf(text) ? write(text) : text;
}
