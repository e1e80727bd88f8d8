import { formatDay, formatMonth } from '#lib/words/format-times.js';
import { dateOfEvent } from '#shared/memory/date-of-event.js';
import { monthOfMemo } from '#shared/memory/memo-month.js';
import type { MemoryRecord } from '#shared/memory/memory-search.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { toDate } from '#shared/values/local-day.js';
import { formatEventDate } from '../../timeline/event-date.js';

type TimedRecord = Pick<MemoryRecord, 'type' | 'tags' | 'timestamp'>;

/** What was put on the timeline has a time of its own, which may be no more than a year, and a memo tells of a whole month. */
export function timeOfRecord(record: TimedRecord): string {
  const { tags, timestamp } = record;
  const date = dateOfEvent(record);
  if (date) return formatEventDate(date, tagValue(tags, 'timeline-precision:') ?? null);
  const month = monthOfMemo(tags);
  return month ? formatMonth(month) : formatDay(timestamp);
}

/** Those first whose time, as it is shown, is the latest; what has none comes last. */
export function newestFirst<Item extends TimedRecord>(records: readonly Item[]): Item[] {
  const times = new Map(records.map((record) => [record, startOf(record)]));
  return records.toSorted((a, b) => times.get(b)! - times.get(a)!);
}

function startOf(record: TimedRecord): number {
  const time = toDate(dateOfEvent(record) ?? monthOfMemo(record.tags) ?? record.timestamp).getTime();
  return Number.isNaN(time) ? Number.MIN_SAFE_INTEGER : time;
}
