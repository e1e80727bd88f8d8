import { formatDay, formatMonth } from '#lib/words/format-times.js';
import { monthOfMemo } from '#shared/memory/memo-month.js';
import type { MemoryRecord } from '#shared/memory/memory-search.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { formatEventDate } from '../../timeline/event-date.js';

/** What was put on the timeline has a time of its own, which may be no more than a year, and a memo tells of a whole month. */
export function timeOfRecord({ type, tags, timestamp }: Omit<MemoryRecord, 'content'>): string {
  const date = type === 'timeline_event' && tagValue(tags, 'timeline-date:');
  const precision = tagValue(tags, 'timeline-precision:') ?? null;
  if (date) return formatEventDate(date, precision);
  const month = monthOfMemo(tags);
  return month ? formatMonth(month) : formatDay(timestamp);
}
