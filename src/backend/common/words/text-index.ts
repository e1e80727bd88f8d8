import type { StoredEntry } from '../memory-entry.js';
import type { RecordIndex } from '../record-index.js';
import { calcImportanceBoost, calcProvenanceBoost, calcSourceQualityBoost } from '../scoring.js';
import { runStoreJob } from '../workers/store-workers.js';
import { createWordPart, type WordPart } from './word-part.js';

/** Some records with their words, and what ranks them whatever is searched for. */
export type TextPart = {
  /** A record that was removed leaves a gap. */
  entries: (StoredEntry | undefined)[];
  words: WordPart;
  /** In milliseconds; no number without a valid timestamp. */
  times: Float64Array;
  worths: Float32Array;
};

export type TextIndex = RecordIndex & {
  /** All records, once the words of the latest ones have been read. */
  readParts(): Promise<readonly TextPart[]>;
};

type GrowingPart = Pick<TextPart, 'entries'> & { count: number; whole?: Promise<TextPart> };

/** Larger parts would take too long to put in order. */
const PART_LENGTH = 4_000_000;
/** So many letters are read at once without holding up other requests. */
const QUICK_LENGTH = 200_000;
/** Each saved turn makes a small part, and a search goes through all of them. */
const SMALL_PART = 1000;
const MAX_SMALL_PARTS = 32;

/** Knows which records hold which words, so that a search need not read their texts. */
export function createTextIndex(): TextIndex {
  const partOf = new Map<StoredEntry, GrowingPart>();
  const parts = new Set<GrowingPart>();
  let last: GrowingPart = { entries: [], count: 0 };
  let lastLength = 0;

  function add(entries: readonly StoredEntry[]) {
    for (const entry of entries) {
      last.entries.push(entry);
      last.count += 1;
      partOf.set(entry, last);
      lastLength += entry.content.length;
      // While many records are read, workers look for the words of the first ones already.
      if (lastLength >= PART_LENGTH) completeLast();
    }
  }

  function remove(entries: ReadonlySet<StoredEntry>) {
    const changed = new Set<GrowingPart>();
    for (const entry of entries) {
      const part = partOf.get(entry);
      if (!part) continue;
      part.count -= 1;
      changed.add(part);
      partOf.delete(entry);
    }
    for (const part of changed) {
      for (const [place, entry] of part.entries.entries()) {
        if (entry && entries.has(entry)) part.entries[place] = undefined;
      }
      if (part.count === 0) parts.delete(part);
    }
  }

  function completeLast() {
    if (last.count > 0) {
      last.whole = completePart(last.entries, lastLength);
      parts.add(last);
    }
    last = { entries: [], count: 0 };
    lastLength = 0;
  }

  function joinSmallParts() {
    const small = [...parts].filter(({ count }) => count < SMALL_PART);
    if (small.length <= MAX_SMALL_PARTS) return;
    for (const part of small) {
      parts.delete(part);
      add(part.entries.filter((entry) => entry !== undefined));
    }
  }

  function readParts(): Promise<readonly TextPart[]> {
    joinSmallParts();
    completeLast();
    return Promise.all([...parts].map(({ whole }) => whole!));
  }

  return { add, remove, readParts };
}

async function completePart(entries: TextPart['entries'], length: number): Promise<TextPart> {
  // Links hold nothing but ids, of which each would count as several rare words.
  const texts = entries.map((entry) => (entry && entry.type !== 'related_edge' ? entry.content : ''));
  const times = Float64Array.from(entries, (entry) => Date.parse(entry?.timestamp ?? ''));
  const worths = Float32Array.from(entries, (entry) => (entry ? worthOf(entry) : 0));
  const words = length <= QUICK_LENGTH ? createWordPart(texts) : await runStoreJob('indexTexts', texts);
  return { entries, words, times, worths };
}

/** What a record adds to its rank by itself, whatever is searched for. */
export function worthOf(entry: StoredEntry): number {
  return calcSourceQualityBoost(entry) + calcImportanceBoost(entry) + calcProvenanceBoost(entry);
}
