import { localDay, shiftDay, toDate } from '#shared/values/local-day.js';
import { createDateFormat } from '../words/create-date-format.js';

const asDay = createDateFormat({ month: 'short', day: 'numeric' });

/** The day of a digest where it has to be short: "Today", "Yesterday" or "Mar 3". */
export function nameDigestDay(date: string): string {
  const now = Date.now();
  if (date === localDay(now)) return 'Today';
  if (date === shiftDay(now, -1)) return 'Yesterday';
  return asDay(toDate(date));
}

/** Models often write their line breaks out as a backslash and a letter. */
export function readLineBreaks(text: string): string {
  return text.replace(/(\\r)?\\n/g, '\n');
}
