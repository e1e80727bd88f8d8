import { cutText } from '#shared/texts/cut-text.js';
import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { type EventDate, validateEventDate } from '../../utils/knowledge/timeline/event-fields.js';
import { Refusal } from '../../utils/system/http/refusal.js';

/** The date of a request with its precision; refuses one that has not the right shape. */
export function requireEventDate({ eventDate, eventPrecision }: JsonRecord): EventDate {
  const mistake = validateEventDate(eventDate, eventPrecision);
  if (mistake) throw new Refusal(400, mistake);
  // Both were looked at just now.
  return { eventDate, eventPrecision } as EventDate;
}

/** The beginning of a text, for the list of changes. */
export function summarize(content: unknown): string {
  return cutText(textOf(content), 60);
}
