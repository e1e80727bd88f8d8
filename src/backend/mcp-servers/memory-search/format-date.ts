import { toDate } from '#shared/values/local-day.js';

/** In the short form of this system. */
export function formatDate(timestamp: string | undefined): string {
  const date = toDate(timestamp);
  return Number.isNaN(date.getTime()) ? 'Unknown' : date.toLocaleDateString();
}
