import { createWorkSlices } from '#base/processes/work-slices.js';
import type { StoredEntry } from './memory-entry.js';

/**
 * Something derived from the store's records that is told of every change, so that a write never costs a rebuild.
 * Get it with `records.indexBy(createIndex)`. A changed record arrives as one that was removed and another that was
 * added.
 */
export type RecordIndex = {
  add: (entries: readonly StoredEntry[]) => void;
  remove: (entries: ReadonlySet<StoredEntry>) => void;
  /** Takes in, without holding up anybody, the records that `add` has only put aside. For indexes that need long for them. */
  prepare?: () => Promise<void>;
};

/**
 * Puts off what an index does with added records: the first search of a start does not wait for it. `takeIn` gets lists
 * that may have grown since, with the number of those records that were added.
 */
export function createIntake(takeIn: (entries: readonly StoredEntry[], count: number) => void) {
  // Two lists, since several indexes put aside a hundred thousand shards each.
  let waiting: (readonly StoredEntry[])[] = [];
  let counts: number[] = [];
  let next = 0;

  function takeInNext(): boolean {
    const entries = waiting[next];
    if (entries) {
      takeIn(entries, counts[next++]!);
    } else {
      waiting = [];
      counts = [];
      next = 0;
    }
    return entries !== undefined;
  }

  return {
    add(entries: readonly StoredEntry[]) {
      waiting.push(entries);
      counts.push(entries.length);
    },
    takeInAll() {
      while (takeInNext());
    },
    async prepare(): Promise<void> {
      const slices = createWorkSlices();
      while (takeInNext()) if (slices.isOver()) await slices.next();
    },
  };
}

/** The records of each id. */
export function createIdIndex() {
  // Most ids have one record, and a list for each of a hundred thousand would fill the memory.
  const groups = new Map<string, StoredEntry | StoredEntry[]>();
  const { add, takeInAll, prepare } = createIntake((entries, count) => {
    for (let place = 0; place < count; place++) {
      const entry = entries[place]!;
      const group = groups.get(entry.id);
      if (!group) groups.set(entry.id, entry);
      else if (Array.isArray(group)) group.push(entry);
      else groups.set(entry.id, [group, entry]);
    }
  });

  function remove(entries: ReadonlySet<StoredEntry>) {
    takeInAll();
    for (const { id } of entries) {
      const rest = get(id).filter((entry) => !entries.has(entry));
      if (rest.length > 0) groups.set(id, rest);
      else groups.delete(id);
    }
  }

  function get(id: string): readonly StoredEntry[] {
    takeInAll();
    const group = groups.get(id) ?? [];
    return Array.isArray(group) ? group : [group];
  }

  function countIds(): number {
    takeInAll();
    return groups.size;
  }

  return { add, remove, get, prepare, countIds };
}
