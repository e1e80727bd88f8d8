import { compareAges } from '#shared/values/recorded-times.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import { learnedBy } from './learned.js';

/** One memory, stored as one line of a memory shard. */
export type MemoryEntry = {
  id?: string;
  /** The time that the memory refers to, ISO 8601. */
  timestamp?: string;
  type: string;
  content: string;
  /** Plain tags and namespaced ones, `<namespace>:<value>`. */
  tags?: string[];
  data?: JsonRecord;
  schemaVersion?: number;
};

/** A memory as the store hands it out: lines without an id get one while they are read. Shared, so never change it. */
export type StoredEntry = MemoryEntry & { id: string };

export const ARCHIVED_TAG = 'dream:archived';
/** Why a memory is in the archive that the user has deleted. */
export const DELETED_TAG = 'dream:reason:deleted';

const FIELDS = new Set(['id', 'timestamp', 'type', 'content', 'tags', 'data', 'schemaVersion']);

/** Turns a parsed line or a caller's input into an entry of these fields only; throws when one has a wrong type. */
export function parseMemoryEntry(value: unknown): MemoryEntry {
  if (!isRecord(value)) throw new TypeError('A memory must be a JSON object');
  const { id, timestamp, type, content, tags, data, schemaVersion } = value;
  if (typeof type !== 'string') throw new TypeError('type must be text');
  if (typeof content !== 'string') throw new TypeError('content must be text');
  if (id !== undefined && typeof id !== 'string') throw new TypeError('id must be text');
  if (timestamp !== undefined && typeof timestamp !== 'string') throw new TypeError('timestamp must be text');
  if (tags !== undefined && !isTextList(tags)) throw new TypeError('tags must be a list of text');
  if (data !== undefined && !isRecord(data)) throw new TypeError('data must be a JSON object');
  if (schemaVersion !== undefined && typeof schemaVersion !== 'number') {
    throw new TypeError('schemaVersion must be a number');
  }
  // Every field was looked at above. A store holds hundreds of thousands, and few have others, so most need no copy.
  return (hasOtherFields(value) ? withoutOtherFields(value) : value) as MemoryEntry;
}

function hasOtherFields(value: JsonRecord): boolean {
  for (const name in value) if (!FIELDS.has(name)) return true;
  return false;
}

function withoutOtherFields(value: JsonRecord): JsonRecord {
  return Object.fromEntries(Object.entries(value).filter(([name]) => FIELDS.has(name)));
}

/** In milliseconds. A memory without a valid time counts as the oldest. */
export function timeOf({ timestamp }: Pick<MemoryEntry, 'timestamp'>): number {
  return (timestamp && Date.parse(timestamp)) || 0;
}

export function newestFirst(entries: readonly StoredEntry[]): StoredEntry[] {
  const times = new Map(entries.map((entry) => [entry, timeOf(entry)]));
  const now = Date.now();
  return [...entries].sort((a, b) => compareAges(times.get(b)!, times.get(a)!, now));
}

export function isArchived(entry: MemoryEntry): boolean {
  return learnedBy(entry).isArchived ?? entry.tags?.includes(ARCHIVED_TAG) ?? false;
}

/** Whether it lies in the archive because the user has deleted it: there alone it may still be seen. */
export function isDeleted(entry: MemoryEntry): boolean {
  return learnedBy(entry).isDeleted || (entry.tags?.includes(DELETED_TAG) ?? false);
}

function isTextList(value: unknown): value is string[] {
  return Array.isArray(value) && value.every((item) => typeof item === 'string');
}
