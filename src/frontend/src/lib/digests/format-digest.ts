import { localDay } from '#shared/values/local-day.js';

const DAY_MS = 24 * 60 * 60 * 1000;

/** The day of a digest, such as "Tue, Mar 3". */
export function formatDigestDate(date: string): string {
  return formatDate(date, { weekday: 'short', month: 'short', day: 'numeric' });
}

/** The day of a digest where it has to be short: "Today", "Yesterday" or "Mar 3". */
export function nameDigestDay(date: string): string {
  const now = Date.now();
  if (date === localDay(now)) return 'Today';
  if (date === localDay(now - DAY_MS)) return 'Yesterday';
  return formatDate(date, { month: 'short', day: 'numeric' });
}

function formatDate(date: string, style: Intl.DateTimeFormatOptions): string {
  // Noon is the same day in every time zone of the reader.
  return new Date(`${date}T12:00:00`).toLocaleDateString(undefined, style);
}

/** Models often write their line breaks out as a backslash and a letter. */
export function readLineBreaks(text: string): string {
  return text.replace(/(\\r)?\\n/g, '\n');
}
