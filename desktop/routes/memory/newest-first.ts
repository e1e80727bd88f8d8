import type { StoredEntry } from '../../../src/backend/common/memory-entry.js';

/** Memories without a time come last. */
export function newestFirst(entries: readonly StoredEntry[]): StoredEntry[] {
  return entries
    .map((entry) => ({ entry, timeMs: Date.parse(entry.timestamp ?? '') || 0 }))
    .sort((a, b) => b.timeMs - a.timeMs)
    .map(({ entry }) => entry);
}
