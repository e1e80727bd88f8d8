/*
 * Turns one loosely shaped record into a timeline event for outside tools, or rejects it. An event
 * needs a text and a date; all other fields are filled in, mapped to known words or dropped when
 * empty.
 */
import { isRecord, type JsonRecord, listOf, ownValue } from '#shared/values/unknown-values.js';
import { KEYSTONE_SOURCE_MAP, toIdPart } from './keystones.js';
import {
  clip,
  dayOf,
  dropEmpty,
  extensionsOf,
  firstNumber,
  isNonEmptyString,
  lowerCased,
} from './protocol-fields.js';

type WayfoldTimelineEvent = {
  id: string;
  /** A year, a month (2026-05) or a day. */
  date: string;
  summary: string;
  category: string;
  confidence?: number;
  source?: string;
  extensions?: JsonRecord;
};

const TIMELINE_CATEGORIES = ['job', 'move', 'milestone', 'publication', 'relationship', 'other'];
const MAX_SUMMARY_LENGTH = 500;

/** Undefined for an event that does not say what happened, or when. */
export function normalizeTimelineEvent(event: unknown): WayfoldTimelineEvent | undefined {
  if (!isRecord(event)) return undefined;
  const summary = [event.summary, event.content].find(isNonEmptyString);
  // Explicit dates win and pass unchanged, so "2026" stays a year. Only a timestamp is cut to a
  // day.
  const date =
    [event.date, event.eventDate].find(isNonEmptyString) ??
    (isNonEmptyString(event.timestamp) ? dayOf(event.timestamp) : undefined);
  if (!summary || !date) return undefined;
  const category = lowerCased(event.category);
  // Without an id, one is built from date and text: "Moved" on 2026-03-05 gives
  // `ev_2026-03-05_Moved`, the same each time.
  return dropEmpty<WayfoldTimelineEvent>({
    id: isNonEmptyString(event.id) ? event.id : `ev_${date}_${toIdPart(summary, 16)}`,
    date,
    summary: clip(summary, MAX_SUMMARY_LENGTH),
    category: TIMELINE_CATEGORIES.includes(category) ? category : 'other',
    confidence: firstNumber(event.confidence),
    source: ownValue(KEYSTONE_SOURCE_MAP, lowerCased(event.source)),
    extensions: extensionsOf({ tags: listOf(event.tags) }),
  });
}
