import type { MemoryEntry, StoredEntry } from '../records/memory-entry.js';
import { calcImportanceBoost, calcProvenanceBoost, calcSourceQualityBoost } from '../search/scoring.js';
import { createTitleReader, type TitlePart } from './title-part.js';
import { createWordReader, type WordPart } from './word-part.js';

/** What a search asks of some records, as numbers: it looks at the records themselves only when they are found. */
export type RecordFacts = {
  words: WordPart;
  /** Also those of records that were removed since. */
  titles: TitlePart;
  /** The time of each record in milliseconds; no number without a valid timestamp. */
  times: Float64Array<ArrayBuffer>;
  /** The latest of these times; no number if one of them is none. */
  latest: number;
  /** How long each text is, which tells quickly that two are not the same. */
  lengths: Uint32Array<ArrayBuffer>;
  /** What each record adds to its rank whatever is searched for. */
  worths: Float32Array<ArrayBuffer>;
};

export type TextPart = RecordFacts & {
  /** A record that was removed leaves a gap. */
  entries: (StoredEntry | undefined)[];
  /** How many gaps there are. */
  gaps: number;
};

/** Reads one record after the other, so that none has to stay in memory until the last one comes. */
export function createFactsReader() {
  const words = createWordReader();
  const titles = createTitleReader();
  const times: number[] = [];
  const lengths: number[] = [];
  const worths: number[] = [];
  return {
    add(entry: MemoryEntry) {
      words.addText(searchedText(entry));
      titles.add(entry);
      times.push(Date.parse(entry.timestamp ?? ''));
      lengths.push(entry.content.length);
      worths.push(worthOf(entry));
    },
    finish: (): RecordFacts => ({
      words: words.finish(),
      titles: titles.finish(),
      times: Float64Array.from(times),
      latest: times.reduce((latest, time) => Math.max(latest, time), Number.NEGATIVE_INFINITY),
      lengths: Uint32Array.from(lengths),
      worths: Float32Array.from(worths),
    }),
  };
}

/** Links hold nothing but ids, of which each would count as several rare words. */
export function searchedText({ type, content }: MemoryEntry): string {
  return type === 'related_edge' ? '' : content;
}

export function worthOf(entry: MemoryEntry): number {
  return calcSourceQualityBoost(entry) + calcImportanceBoost(entry) + calcProvenanceBoost(entry);
}
