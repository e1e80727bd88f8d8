import { findWordsFrom, findWordsWith, readWord } from './find-words.js';
import type { QueryWord } from './query-words.js';
import type { TextPart } from './text-part.js';
import type { WordPart } from './word-part.js';

export type WeighedWord = {
  /** The fewer memories hold a word, the more it says of those that do. */
  rarity: number;
  /** How much of what a text is about it tells. */
  weight: number;
  /** For each part the numbers of the words that are forms of it. */
  forms: number[][];
};

/** Added to what was counted, so that a handful of memories does not decide which words are rare. */
const ASSUMED = { memories: 300, withWord: 3 };

/** The words with what they say, those first that tell most. */
export function weighWords(words: readonly QueryWord[], parts: readonly TextPart[]): WeighedWord[] {
  const total = parts.reduce((sum, { entries, gaps }) => sum + entries.length - gaps, 0);
  return words
    .map((word) => {
      const forms = parts.map(({ words: part }) => findForms(part, word));
      const count = parts.reduce((sum, part, place) => sum + countUses(part, forms[place]!), 0);
      // A text that holds several forms of the word was counted for each, so the count may exceed the total.
      const rarity = Math.log((total + ASSUMED.memories) / (Math.min(count, total) + ASSUMED.withWord));
      return { rarity, weight: rarity ** 2 * word.worth, forms };
    })
    .sort((a, b) => b.weight - a.weight);
}

/** How many words a memory has on average, without those that have none. */
export function averageLength(parts: readonly TextPart[]): number {
  let wordCount = 0;
  let filledTexts = 0;
  for (const { words, entries, gaps } of parts) {
    wordCount += words.wordCount;
    filledTexts += words.filledTexts;
    if (gaps === 0) continue;
    for (const [number, length] of words.lengths.entries()) {
      if (entries[number] || length === 0) continue;
      wordCount -= length;
      filledTexts -= 1;
    }
  }
  return wordCount / Math.max(1, filledTexts);
}

export function findForms(part: WordPart, { stem, ending, isInside, run }: QueryWord): number[] {
  if (!isInside) return findWordsFrom(part, stem, ending);
  const words = findWordsWith(part, stem);
  return run ? words.filter((word) => run.test(readWord(part, word))) : words;
}

/** What was removed does not count: after the next start it is not there, and a search has to answer the same. */
function countUses({ words: { textStarts, texts }, entries, gaps }: TextPart, forms: number[]): number {
  let count = 0;
  for (const form of forms) {
    const end = textStarts[form + 1]!;
    count += end - textStarts[form]!;
    if (gaps === 0) continue;
    for (let use = textStarts[form]!; use < end; use++) if (!entries[texts[use]!]) count -= 1;
  }
  return count;
}
