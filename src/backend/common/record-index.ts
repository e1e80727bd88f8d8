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

/** Records grouped by a text of theirs, in no particular order. */
export function createGroupIndex(keyOf: (entry: StoredEntry) => string) {
  const groups = new Map<string, StoredEntry[]>();

  function add(entries: readonly StoredEntry[]) {
    for (const entry of entries) {
      const key = keyOf(entry);
      const group = groups.get(key);
      if (group) group.push(entry);
      else groups.set(key, [entry]);
    }
  }

  function remove(entries: ReadonlySet<StoredEntry>) {
    for (const key of new Set([...entries].map(keyOf))) {
      const rest = groups.get(key)?.filter((entry) => !entries.has(entry)) ?? [];
      if (rest.length > 0) groups.set(key, rest);
      else groups.delete(key);
    }
  }

  const get = (key: string): readonly StoredEntry[] => groups.get(key) ?? [];

  return { add, remove, get, groupCount: () => groups.size };
}
