import { isAhead } from '#shared/values/recorded-times.js';

/** Names of files that tell when they were written, such as "2026-05-01T10-00-00-000Z". An ending follows. */
export const TIME_NAME = String.raw`\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d-\d{3}Z`;

/** The name of a time that comes behind `newest`: two within one millisecond need two names. */
export function toTimeName(timeMs: number, newest?: string): string {
  const newestMs = newest ? readTimeName(newest) : 0;
  const ownMs = isAhead(newestMs, timeMs) ? timeMs : Math.max(timeMs, newestMs + 1);
  return new Date(ownMs).toISOString().replaceAll(/[:.]/g, '-');
}

export function readTimeName(name: string): number {
  return Date.parse(name.replace(/^(.*T\d\d)-(\d\d)-(\d\d)-(\d{3}Z).*$/, '$1:$2:$3.$4'));
}
