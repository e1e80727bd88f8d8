import { createWorkSlices } from '#base/processes/work-slices.js';
import type { StoredEntry } from '../records/memory-entry.js';
import { markTextsWith } from './find-words.js';
import { readQueryWords } from './query-words.js';
import type { TextPart } from './text-part.js';
import { findForms } from './weigh-words.js';

/** Each word has a bit of its own. */
const MAX_WORDS = 8;

/** All that holds all words of a text, in any form. */
export async function listHolding(
  parts: readonly TextPart[],
  text: string,
  isMeant: (entry: StoredEntry) => boolean,
): Promise<StoredEntry[]> {
  const words = readQueryWords(text).slice(0, MAX_WORDS);
  if (words.length === 0) return [];
  const all = (1 << words.length) - 1;
  const slices = createWorkSlices();
  const holding: StoredEntry[] = [];
  for (const { words: part, entries } of parts) {
    if (slices.isOver()) await slices.next();
    const marks = new Uint8Array(part.lengths.length);
    for (const [bit, word] of words.entries()) markTextsWith(part, findForms(part, word), marks, 1 << bit);
    for (const [number, held] of marks.entries()) {
      const entry = held === all ? entries[number] : undefined;
      if (entry && isMeant(entry)) holding.push(entry);
    }
  }
  return holding;
}
