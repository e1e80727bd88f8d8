import { isArchived, newestFirst, type StoredEntry } from './memory-entry.js';

export const PORTRAIT_TYPE = 'identity_profile';

/**
 * The ids of all portraits of the user but the newest. They stay in the store, and a model would take for true what the user has
 * corrected since.
 */
export function listEarlierPortraits(entries: readonly StoredEntry[]): ReadonlySet<string> {
  const portraits = entries.filter((entry) => entry.type === PORTRAIT_TYPE && !isArchived(entry));
  return new Set(
    newestFirst(portraits)
      .slice(1)
      .map(({ id }) => id),
  );
}

/** For whoever tells models of memories that no search has found. */
export function withoutEarlierPortraits(entries: readonly StoredEntry[]): readonly StoredEntry[] {
  const earlier = listEarlierPortraits(entries);
  return earlier.size > 0 ? entries.filter(({ id }) => !earlier.has(id)) : entries;
}
