import { tagValue } from './tag-value.js';

type TaggedRecord = { type: string; tags?: readonly string[] };

const MEMO_OF_EVENTS = /^consolidated:[\d-]+:timeline_event$/;

/**
 * When something on the timeline happened: a year, a month (2026-05) or a day (2026-05-01). Its timestamp only tells when it
 * was written down. Undefined for all other memories.
 */
export function dateOfEvent({ type, tags }: TaggedRecord): string | undefined {
  return (type === 'timeline_event' && tagValue(tags, 'timeline-date:')) || undefined;
}

/**
 * Whether models are told of what happened at other times than the timestamp says: an event, or a memo that sums up events.
 * The texts of both hold the dates.
 */
export function hasDatesInText(record: TaggedRecord): boolean {
  return dateOfEvent(record) !== undefined || Boolean(record.tags?.some((tag) => MEMO_OF_EVENTS.test(tag)));
}
