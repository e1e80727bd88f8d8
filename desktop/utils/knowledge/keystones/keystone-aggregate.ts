/*
 * Keeps waiting and approved keystones, with the tombstones that hide them, in one JSON file below
 * the base folder. What is read passes through `parseAggregate`, which brings each field into its
 * type, so that the functions further down can compare without checks. A tombstone takes nothing
 * out of the lists: it is stored beside them, and `isHidden` decides for an item whether one
 * applies.
 */
import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { isRecord, type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import type { MemoryEntry } from '#store/records/memory-entry.js';
import { normalizeText } from './keystone-text.js';

/** A keystone as the memory store holds it. */
export type AggregateItem = Pick<MemoryEntry, 'id' | 'content' | 'timestamp' | 'tags'>;

/** Hides the keystones with its id or, where it has none, with its content; without `list` from both lists. */
export type Tombstone = { id?: string; content?: string; list?: 'pending_only' | 'approved_only' };

/** The file `keystone_memories.json`, in which older versions kept the keystones. */
export type KeystoneAggregate = { pending: AggregateItem[]; approved: AggregateItem[]; deleted: Tombstone[] };

export function openKeystoneAggregate(baseDir: string) {
  return createJsonFile<KeystoneAggregate>({
    path: join(baseDir, 'Keystone', 'keystone_memories.json'),
    parse: parseAggregate,
    empty: () => parseAggregate({}),
  });
}

function parseAggregate(value: unknown): KeystoneAggregate {
  // Only a root that is no record fails the whole reading; single entries that are none are left
  // out.
  if (!isRecord(value)) throw new Error('Not a list of keystones');
  return {
    pending: listOf(value.pending).filter(isRecord).map(readItem),
    approved: listOf(value.approved).filter(isRecord).map(readItem),
    deleted: listOf(value.deleted).filter(isRecord).map(readTombstone),
  };
}

/**
 * An id wins over the content, which is then not kept. An unknown `list` is dropped, so that such
 * a tombstone hides from both lists.
 */
function readTombstone({ id, content, list }: JsonRecord): Tombstone {
  return {
    ...(textOf(id) ? { id: textOf(id) } : { content: textOf(content) }),
    ...((list === 'pending_only' || list === 'approved_only') && { list }),
  };
}

export function readItem({ id, content, timestamp, tags }: JsonRecord): AggregateItem {
  return {
    id: textOf(id),
    content: textOf(content),
    timestamp: textOf(timestamp),
    tags: listOf(tags).filter((tag) => typeof tag === 'string'),
  };
}

/** Adds the tombstone, unless one hides as much already. */
export function addTombstone(aggregate: KeystoneAggregate, tombstone: Tombstone): void {
  // One without `list` covers one for either list; one for `pending_only` covers neither
  // `approved_only` nor both.
  const isCovered = aggregate.deleted.some(
    (each) => keyOf(each) === keyOf(tombstone) && (!each.list || each.list === tombstone.list),
  );
  if (!isCovered) aggregate.deleted.push(tombstone);
}

export function isHidden(
  { id, content }: AggregateItem,
  tombstones: readonly Tombstone[],
  list: Tombstone['list'],
): boolean {
  return tombstones.some((tombstone) => {
    if (tombstone.list && tombstone.list !== list) return false;
    // Where there is an id, the content does not count: the same words under another id stay
    // visible.
    return tombstone.id ? tombstone.id === id : keyOf(tombstone) === normalizeText(content);
  });
}

function keyOf({ id, content }: Tombstone): string {
  return id || normalizeText(content);
}
