import type { StoredEntry } from './memory-entry.js';

/** Works something out once for each state of the store, which hands out another list of memories after each change. */
export function onceForList<Result>(work: (memories: readonly StoredEntry[]) => Promise<Result>) {
  const known = new WeakMap<readonly StoredEntry[], Promise<Result>>();
  return (memories: readonly StoredEntry[]): Promise<Result> => {
    const earlier = known.get(memories);
    if (earlier) return earlier;
    const result = work(memories);
    known.set(memories, result);
    // The next one may succeed.
    result.catch(() => known.delete(memories));
    return result;
  };
}
