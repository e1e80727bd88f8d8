import { LEFT_TAG } from '#shared/imports/left-version.js';
import { dateOfEvent } from '#shared/memory/date-of-event.js';
import { toDate, toEnd } from '#shared/values/local-day.js';
import type { MemoryEntry, StoredEntry } from '../records/memory-entry.js';

export type SearchOptions = {
  max?: number;
  type?: string;
  /** Compared without regard to case. */
  excludeTypes?: string[];
  tags?: string[];
  tagMode?: 'any' | 'all';
  projectId?: string;
  /** Milliseconds since 1970. */
  timestamp_before?: number;
  timestamp_after?: number;
  /** An event of the timeline then counts by when it happened: it may have been written down years later. */
  byDateOfEvent?: true;
  /** Leaves out what a memo of the result sums up. */
  collapse?: boolean;
  /** Ranks memos like everything else. */
  noMemoBoost?: boolean;
  /** Texts that the caller has already: memories that say the same are left out. */
  exceptTexts?: ReadonlySet<string>;
  /** Whether a memory may be told to whoever asks. */
  isTold?: (entry: StoredEntry) => boolean;
  /** For the user alone, who may want to delete them. */
  withEarlierPortraits?: boolean;
  /** The ids of memories that are out of date. */
  outdated?: ReadonlySet<string>;
};

/** Whether there may be memories that do not match. */
export function hasFilters(options: SearchOptions): boolean {
  const { max, collapse, noMemoBoost, tagMode, withEarlierPortraits, outdated, byDateOfEvent, ...filters } =
    options;
  return Object.values(filters).some((filter) => filter !== undefined);
}

export function matchesFilters(entry: StoredEntry, options: SearchOptions = {}): boolean {
  const { type, excludeTypes, tags, tagMode, projectId, exceptTexts, isTold, outdated } = options;
  const ownTags = entry.tags ?? [];
  if (ownTags.includes(LEFT_TAG) || outdated?.has(entry.id)) return false;
  if (type && entry.type !== type) return false;
  if (excludeTypes?.some((excluded) => excluded.toLowerCase() === entry.type.toLowerCase())) return false;
  if (tags?.length) {
    const hasTag = (tag: string) => ownTags.includes(tag);
    if (tagMode === 'all' ? !tags.every(hasTag) : !tags.some(hasTag)) return false;
  }
  if (projectId && !ownTags.includes(`project:${projectId}`)) return false;
  if (exceptTexts?.has(entry.content)) return false;
  return isInTime(entry, options) && (!isTold || isTold(entry));
}

function isInTime(entry: MemoryEntry, options: SearchOptions): boolean {
  const { timestamp_before, timestamp_after, byDateOfEvent } = options;
  const before = Number.isFinite(timestamp_before) ? timestamp_before! : Number.POSITIVE_INFINITY;
  const after = Number.isFinite(timestamp_after) ? timestamp_after! : Number.NEGATIVE_INFINITY;
  if (before === Number.POSITIVE_INFINITY && after === Number.NEGATIVE_INFINITY) return true;
  const date = byDateOfEvent && dateOfEvent(entry);
  if (date) return toDate(date).getTime() <= before && toEnd(date).getTime() >= after;
  const time = entry.timestamp ? Date.parse(entry.timestamp) : 0;
  return time <= before && time >= after;
}
