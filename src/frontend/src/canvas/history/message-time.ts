import type { CanvasNode } from '#shared/graph/graph-records.js';

/** To the minute, in UTC; empty for what is no time. The assistant's submitter recognises prefixes by this form. */
export function formatTimePrefix(time: string): string {
  const date = new Date(time);
  return Number.isNaN(date.getTime()) ? '' : date.toISOString().slice(0, 16).replace('T', ' ');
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
