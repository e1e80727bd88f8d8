import type { StoredEntry } from './memory-entry.js';

/** What the search for related memories would otherwise work out anew for every recent one. */
export type SearchFacts = {
  lowerCaseText: string;
  /** In milliseconds; no number without a valid timestamp. */
  time: number;
};

const knownFacts = new WeakMap<StoredEntry, SearchFacts>();

export function factsOf(entry: StoredEntry): SearchFacts {
  let facts = knownFacts.get(entry);
  if (!facts) {
    facts = { lowerCaseText: entry.content.toLowerCase(), time: Date.parse(entry.timestamp ?? '') };
    knownFacts.set(entry, facts);
  }
  return facts;
}
