import { isArchived, type StoredEntry } from './memory-entry.js';
import { calcImportanceBoost, calcSourceQualityBoost } from './scoring.js';

/** What a search would otherwise work out anew for every record. */
export type SearchFacts = {
  entry: StoredEntry;
  lowerCaseText: string;
  /** In milliseconds; no number without a valid timestamp. */
  time: number;
  /** What the record adds to its rank whatever is searched for. */
  worth: number;
};

const knownFacts = new WeakMap<StoredEntry, SearchFacts>();
const factsOfLists = new WeakMap<readonly StoredEntry[], SearchFacts[]>();

export function factsOf(entry: StoredEntry): SearchFacts {
  let facts = knownFacts.get(entry);
  if (!facts) {
    facts = {
      entry,
      lowerCaseText: entry.content.toLowerCase(),
      time: Date.parse(entry.timestamp ?? ''),
      worth: calcSourceQualityBoost(entry) + calcImportanceBoost(entry),
    };
    knownFacts.set(entry, facts);
  }
  return facts;
}

/** The facts of every record of the store's list that is not archived. The list is a new one after each change. */
export function searchableFacts(memories: readonly StoredEntry[]): SearchFacts[] {
  let list = factsOfLists.get(memories);
  if (!list) {
    list = memories.filter((entry) => !isArchived(entry)).map(factsOf);
    factsOfLists.set(memories, list);
  }
  return list;
}
