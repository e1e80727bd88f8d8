import type { MemoryEntry, StoredEntry } from '../memory-entry.js';
import { calcImportanceBoost, calcProvenanceBoost, calcSourceQualityBoost } from '../scoring.js';
import { createWordPart, type WordPart } from './word-part.js';

/** What a search asks of some records, as numbers: it looks at the records themselves only when they are found. */
export type RecordFacts = {
  words: WordPart;
  /** In milliseconds; no number without a valid timestamp. */
  times: Float64Array<ArrayBuffer>;
  /** What each adds to its rank whatever is searched for. */
  worths: Float32Array<ArrayBuffer>;
};

export type TextPart = RecordFacts & {
  /** A record that was removed leaves a gap. */
  entries: (StoredEntry | undefined)[];
};

export function findFacts(
  entries: readonly MemoryEntry[],
  words = createWordPart(entries.map(searchedText)),
) {
  return {
    words,
    times: Float64Array.from(entries, ({ timestamp }) => Date.parse(timestamp ?? '')),
    worths: Float32Array.from(entries, worthOf),
  } satisfies RecordFacts;
}

/** Links hold nothing but ids, of which each would count as several rare words. */
export function searchedText({ type, content }: MemoryEntry): string {
  return type === 'related_edge' ? '' : content;
}

export function worthOf(entry: MemoryEntry): number {
  return calcSourceQualityBoost(entry) + calcImportanceBoost(entry) + calcProvenanceBoost(entry);
}
