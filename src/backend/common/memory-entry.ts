import { isRecord, type JsonRecord } from '../../shared/records.js';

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

const FIELDS = new Set(['id', 'timestamp', 'type', 'content', 'tags', 'data', 'schemaVersion']);

/** Checks a parsed line or a caller's input, and drops all other fields; throws when one has a wrong type. */
export function parseMemoryEntry(value: unknown): MemoryEntry {
  if (!isRecord(value)) throw new TypeError('A memory must be a JSON object');
  const { id, timestamp, type, content, tags, data, schemaVersion } = value;
  ensure(typeof type === 'string', 'type must be text');
  ensure(typeof content === 'string', 'content must be text');
  ensure(id === undefined || typeof id === 'string', 'id must be text');
  ensure(timestamp === undefined || typeof timestamp === 'string', 'timestamp must be text');
  ensure(tags === undefined || isTextList(tags), 'tags must be a list of text');
  ensure(data === undefined || isRecord(data), 'data must be a JSON object');
  ensure(schemaVersion === undefined || typeof schemaVersion === 'number', 'schemaVersion must be a number');
  // Few lines hold anything else, and a copy of each would take a tenth of the time in which the store opens.
  if (Object.keys(value).every((field) => FIELDS.has(field))) return value as MemoryEntry;
  return Object.fromEntries(Object.entries(value).filter(([field]) => FIELDS.has(field))) as MemoryEntry;
}

export function isArchived(entry: MemoryEntry): boolean {
  return entry.tags?.includes(ARCHIVED_TAG) ?? false;
}

/** The rest of the first tag that begins with `prefix`, such as "source:". */
export function tagValue(tags: readonly string[] | undefined, prefix: string): string | undefined {
  return tags?.find((tag) => tag.startsWith(prefix))?.slice(prefix.length);
}

function ensure(isFitting: boolean, message: string) {
  if (!isFitting) throw new TypeError(message);
}

function isTextList(value: unknown): value is string[] {
  return Array.isArray(value) && value.every((item) => typeof item === 'string');
}
