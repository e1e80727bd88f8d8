import { createWorkSlices } from '#base/processes/work-slices.js';
import { foldText } from '#shared/texts/fold-text.js';
import { literalPattern } from '#shared/texts/literal-pattern.js';
import { WITHOUT_EDGES } from '#shared/texts/replace-word.js';
import type { StoredEntry } from '../records/memory-entry.js';
import { markTextsWith } from './find-words.js';
import { createLiteralMatch } from './literal-match.js';
import { readQueryWords } from './query-words.js';
import type { TextPart } from './text-part.js';
import { findForms } from './weigh-words.js';

/** Each word has a bit of its own. */
const MAX_WORDS = 8;

/** All that holds all words of a text, in any form. Where none of them tells anything, all that holds the very text. */
export async function listHolding(
  parts: readonly TextPart[],
  text: string,
  isMeant: (entry: StoredEntry) => boolean,
): Promise<StoredEntry[]> {
  const words = readQueryWords(text).slice(0, MAX_WORDS);
  if (words.length === 0) return listLiterally(parts, text, isMeant);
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

/** "µg/L" and "°C" are no words, and "mL" is too short for one. Within "HTML" nobody means it. */
async function listLiterally(
  parts: readonly TextPart[],
  text: string,
  isMeant: (entry: StoredEntry) => boolean,
): Promise<StoredEntry[]> {
  const wanted = foldText(text.trim());
  if (!wanted) return [];
  const edges = WITHOUT_EDGES.test(wanted) ? ['', ''] : ['(?<!\\p{L})', '(?![\\p{L}\\p{N}])'];
  const pattern = new RegExp(edges.join(literalPattern(wanted)), 'u');
  // The blank tells that the last word ends here.
  const match = createLiteralMatch(edges[0] ? `${wanted} ` : wanted);
  const slices = createWorkSlices();
  const holding: StoredEntry[] = [];
  for (const { words, entries } of parts) {
    for (const number of match.findCandidates(words)) {
      if (slices.isOver()) await slices.next();
      const entry = entries[number];
      if (entry && isMeant(entry) && pattern.test(foldText(entry.content))) holding.push(entry);
    }
  }
  return holding;
}
