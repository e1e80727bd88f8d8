import { isArchived, type StoredEntry } from './memory-entry.js';
import { isFormOf, type QueryWord, readQueryWords } from './query-words.js';
import { createBestList } from './search-best.js';
import { matchesFilters, type SearchOptions } from './search-filters.js';
import { countTextsWith, findWordsFrom, findWordsWith, markTextsWith, readWord } from './words/find-words.js';
import type { TextPart } from './words/text-part.js';
import type { WordPart } from './words/word-part.js';

const DEFAULT_MAX = 20;
/** Each has a bit of its own in the marks of a text. */
const MAX_WORDS = 8;
/** So much of what a text with all the words would get is needed: one that has less is about something else. */
const LEAST_SHARE = 0.1;
/** Added to what was counted, so that a handful of memories does not decide which words are rare. */
const ASSUMED = { memories: 300, withWord: 3 };
/** How much a short text is preferred to a long one that holds the same words: the usual numbers of this ranking. */
const SATURATION = 1.2;
const LENGTH_WEIGHT = 0.75;
/** What the shortest text would get of its share. */
const LARGEST_FACTOR = (SATURATION + 1) / (1 + SATURATION * (1 - LENGTH_WEIGHT));

/** `forms` are the numbers of the words in each part that are forms of it. */
type WeighedWord = { weight: number; forms: number[][] };

/** Finds memories that share words with a text, best first, with a score from 0 to 1. */
export function searchWords(
  parts: readonly TextPart[],
  text: string,
  options: SearchOptions = {},
): (StoredEntry & { __score: number })[] {
  const words = weighWords(readQueryWords(text), parts);
  const shares = shareOfMarks(words);
  const averageLength = averageOf(parts);
  const { offer, isGoodEnough, best } = createBestList<{ entry: StoredEntry; share: number }>(
    options.max ?? DEFAULT_MAX,
  );
  for (const [place, { entries, words: part }] of parts.entries()) {
    const marks = new Uint8Array(part.lengths.length);
    for (const [bit, { forms }] of words.entries()) markTextsWith(part, forms[place]!, marks, 1 << bit);
    for (let number = 0; number < marks.length; number++) {
      const share = shares[marks[number]!]!;
      // Most texts hold one common word only, and need no closer look once better ones are found.
      if (share === 0 || !isGoodEnough(share * LARGEST_FACTOR)) continue;
      const length = 1 - LENGTH_WEIGHT + (LENGTH_WEIGHT * part.lengths[number]!) / averageLength;
      const score = (share * (SATURATION + 1)) / (1 + SATURATION * length);
      const entry = entries[number];
      if (!isGoodEnough(score) || !entry) continue;
      if (!isArchived(entry) && matchesFilters(entry, options)) offer({ entry, share }, score);
    }
  }
  // The root makes it the cosine of two texts as vectors of these words, so that limits for compared meanings fit.
  return best.map(({ item: { entry, share } }) => ({ ...entry, __score: Math.sqrt(share) }));
}

/** The words that tell most, these first: the rarer a word, the more it says of a memory that holds it. */
function weighWords(words: QueryWord[], parts: readonly TextPart[]): WeighedWord[] {
  const total = parts.reduce((sum, { entries }) => sum + entries.length, 0);
  return words
    .map((word) => {
      const forms = parts.map(({ words: part }) => findForms(part, word));
      const count = parts.reduce((sum, part, place) => sum + countTextsWith(part.words, forms[place]!), 0);
      const rarity = Math.log((total + ASSUMED.memories) / (count + ASSUMED.withWord));
      return { weight: rarity ** 2 * word.worth, forms };
    })
    .sort((a, b) => b.weight - a.weight)
    .slice(0, MAX_WORDS);
}

function findForms(part: WordPart, wanted: QueryWord): number[] {
  if (wanted.isInside) return findWordsWith(part, wanted.stem);
  const words = findWordsFrom(part, wanted.stem);
  return wanted.ending ? words.filter((word) => isFormOf(readWord(part, word), wanted)) : words;
}

/** For each combination of the words how much of all their weight it has; 0 for too little. */
function shareOfMarks(words: WeighedWord[]): Float64Array {
  const sums = new Float64Array(1 << words.length);
  for (const [bit, { weight }] of words.entries()) {
    for (let marks = 0; marks < 1 << bit; marks++) sums[marks | (1 << bit)] = sums[marks]! + weight;
  }
  const total = sums.at(-1)!;
  return sums.map((sum) => (sum / total >= LEAST_SHARE ? sum / total : 0));
}

/** How many words a memory has that has any. */
function averageOf(parts: readonly TextPart[]): number {
  const count = parts.reduce((sum, { words }) => sum + words.filledTexts, 0);
  return parts.reduce((sum, { words }) => sum + words.wordCount, 0) / Math.max(1, count);
}
