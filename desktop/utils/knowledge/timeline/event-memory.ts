/*
 * Translates timeline events to memory entries and back. Date and precision travel as prefixed
 * tags, the remaining details in `data`. Both directions share the same prefixes, so a changed
 * prefix would leave entries stored before without a date.
 */
import { tagValue } from '#shared/memory/tag-value.js';
import { EVENT_PRECISIONS, type TimelineEvent } from '#shared/profile/timeline.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { MemoryEntry, StoredEntry } from '#store/records/memory-entry.js';
import type { NewMemory } from '#store/records/memory-writer.js';
import { normalizeColor, sanitizeSources } from './event-fields.js';

/** An event that is to be stored. */
export type NewEvent = Pick<TimelineEvent, 'content' | 'eventDate' | 'eventPrecision'> &
  Partial<
    Pick<TimelineEvent, 'tags' | 'sources' | 'color' | 'icon' | 'keystoneId' | 'referenceUrl' | 'madeFrom'>
  >;

const TYPE = 'timeline_event';
const TIMELINE_TAG = 'timeline';
// The store keeps no other fields than its own, so tags say when it happened.
const DATE_TAG = 'timeline-date:';
/**
 * The prefixes end in a colon, so neither matches the plain `timeline` tag.
 */
const PRECISION_TAG = 'timeline-precision:';

export function isTimelineEvent({ type }: Pick<MemoryEntry, 'type'>): boolean {
  return type === TYPE;
}

/** When an event happened, as precisely as it is known. */
export function readEventDate({ tags }: Pick<MemoryEntry, 'tags'>): string | null {
  return tagValue(tags, DATE_TAG) ?? null;
}

/**
 * Entries may lack tags or data, hence the defaults. An unknown precision becomes null, and
 * sources and colour are checked again on reading. Confidence is not stored, so it reads back as
 * 1.
 */
export function decodeEventFromMemory(entry: StoredEntry): TimelineEvent {
  const { id, content, timestamp = '', tags = [], data = {} } = entry;
  const precision = tagValue(tags, PRECISION_TAG);
  return {
    id,
    content,
    timestamp,
    eventDate: readEventDate(entry),
    eventPrecision: EVENT_PRECISIONS.find((each) => each === precision) ?? null,
    eventConfidence: 1,
    tags,
    sources: sanitizeSources(data.sources),
    color: normalizeColor(data.color),
    icon: textOf(data.icon) || null,
    keystoneId: textOf(data.keystoneId) || null,
    referenceUrl: textOf(data.referenceUrl) || null,
    ...(Array.isArray(data.madeFrom) && { madeFrom: data.madeFrom.map(String) }),
  };
}

/**
 * Tags `work` and `timeline-date:2018` with the new date 2019-05 and precision month become
 * `work`, `timeline`, `timeline-date:2019-05` and `timeline-precision:month`. Empty details are
 * left out of `data`.
 */
export function encodeEvent(event: NewEvent): NewMemory {
  const { content, eventDate, eventPrecision, tags = [], sources = [] } = event;
  const { color, icon, keystoneId, referenceUrl, madeFrom = [] } = event;
  // A decoded event still carries its date tags. If they stayed, an event stored with another date
  // would have two.
  const isOfOldDate = (tag: string) => tag.startsWith(DATE_TAG) || tag.startsWith(PRECISION_TAG);
  // The set keeps `timeline` single when a decoded event is stored again.
  const ownTags = new Set([...tags.filter((tag) => !isOfOldDate(tag)), TIMELINE_TAG]);
  return {
    type: TYPE,
    content: content.trim(),
    tags: [
      ...ownTags,
      ...(eventDate ? [DATE_TAG + eventDate] : []),
      ...(eventPrecision ? [PRECISION_TAG + eventPrecision] : []),
    ],
    data: {
      sources,
      ...(color && { color }),
      ...(icon && { icon }),
      ...(keystoneId && { keystoneId }),
      ...(referenceUrl && { referenceUrl }),
      ...(madeFrom.length > 0 && { madeFrom }),
    },
  };
}
