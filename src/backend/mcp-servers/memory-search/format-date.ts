import { dayOf } from '#shared/values/local-day.js';

/** In the same form on every computer, since models read it. */
export function formatDate(timestamp: string | undefined): string {
  return dayOf(timestamp) || 'Unknown';
}
