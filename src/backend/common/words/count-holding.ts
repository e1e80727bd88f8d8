import { createWorkSlices } from '#base/processes/work-slices.js';
import { isArchived, type StoredEntry } from '../records/memory-entry.js';
import { matchesFilters } from '../search/search-filters.js';
import { markTextsWith } from './find-words.js';
import { readQueryWords } from './query-words.js';
import type { TextPart } from './text-part.js';
import { findForms } from './weigh-words.js';

/** Each word has a bit of its own. */
const MAX_WORDS = 8;

/** How many memories hold all words of a text, in any form. */
export async function countHolding(
  parts: readonly TextPart[],
  text: string,
  isTold?: (entry: StoredEntry) => boolean,
): Promise<number> {
  const words = readQueryWords(text).slice(0, MAX_WORDS);
  if (words.length === 0) return 0;
  const all = (1 << words.length) - 1;
  const slices = createWorkSlices();
  let count = 0;
  for (const { words: part, entries } of parts) {
    if (slices.isOver()) await slices.next();
    const marks = new Uint8Array(part.lengths.length);
    for (const [bit, word] of words.entries()) markTextsWith(part, findForms(part, word), marks, 1 << bit);
    for (const [number, held] of marks.entries()) {
      const entry = held === all ? entries[number] : undefined;
      if (entry && !isArchived(entry) && matchesFilters(entry, { isTold })) count += 1;
    }
  }
  return count;
}
