import { filterInSlices } from '#base/processes/work-slices.js';
import type { StoredEntry } from './memory-entry.js';

type Memories = readonly StoredEntry[];

/** Filters each list of memories once, and answers the list itself where all of it passes. */
export function createKeptFilter(isWanted: (entry: StoredEntry) => boolean) {
  const filtered = new WeakMap<Memories, Promise<Memories>>();

  async function filter(memories: Memories): Promise<Memories> {
    const wanted = await filterInSlices(memories, isWanted, { pauseMs: 0 });
    return wanted.length === memories.length ? memories : wanted;
  }

  return (memories: Memories): Promise<Memories> => {
    const known = filtered.get(memories) ?? filter(memories);
    filtered.set(memories, known);
    return known;
  };
}
