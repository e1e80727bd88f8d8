import type { StoredEntry } from './memory-entry.js';

/**
 * Something derived from the store's records that is told of every change, so that a write never costs a rebuild.
 * Get it with `records.indexBy(createIndex)`. A changed record arrives as one that was removed and another that was
 * added.
 */
export type RecordIndex = {
  add: (entries: readonly StoredEntry[]) => void;
  remove: (entries: ReadonlySet<StoredEntry>) => void;
};

/** Records grouped by a text or number of theirs, in no particular order. */
export function createGroupIndex<Key extends string | number>(keyOf: (entry: StoredEntry) => Key) {
  // Most groups hold one record, and a list for each of a hundred thousand would slow down the opening of the store.
  const groups = new Map<Key, StoredEntry | StoredEntry[]>();

  function add(entries: readonly StoredEntry[]) {
    for (const entry of entries) {
      const key = keyOf(entry);
      const group = groups.get(key);
      if (!group) groups.set(key, entry);
      else if (Array.isArray(group)) group.push(entry);
      else groups.set(key, [group, entry]);
    }
  }

  function remove(entries: ReadonlySet<StoredEntry>) {
    for (const key of new Set([...entries].map(keyOf))) {
      const rest = get(key).filter((entry) => !entries.has(entry));
      if (rest.length > 0) groups.set(key, rest);
      else groups.delete(key);
    }
  }

  function get(key: Key): readonly StoredEntry[] {
    const group = groups.get(key) ?? [];
    return Array.isArray(group) ? group : [group];
  }

  return { add, remove, get, groupCount: () => groups.size };
}
