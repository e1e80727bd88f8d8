import { DAY_MS } from '#shared/values/durations.js';
import { localDay, toDate } from '#shared/values/local-day.js';

/** The day of a digest, such as "Tue, Mar 3". */
export function formatDigestDate(date: string): string {
  return toDate(date).toLocaleDateString(undefined, { weekday: 'short', month: 'short', day: 'numeric' });
}

/** The day of a digest where it has to be short: "Today", "Yesterday" or "Mar 3". */
export function nameDigestDay(date: string): string {
  const now = Date.now();
  if (date === localDay(now)) return 'Today';
  if (date === localDay(now - DAY_MS)) return 'Yesterday';
  return toDate(date).toLocaleDateString(undefined, { month: 'short', day: 'numeric' });
}

/** Models often write their line breaks out as a backslash and a letter. */
export function readLineBreaks(text: string): string {
  return text.replace(/(\\r)?\\n/g, '\n');
}
