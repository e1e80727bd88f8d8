import { isArchived, type StoredEntry } from './memory-entry.js';
import { isFormOf, type QueryWord, readQueryWords } from './query-words.js';
import { createBestList, isNewer } from './search-best.js';
import { matchesFilters, type SearchOptions } from './search-filters.js';
import { findWordsFrom, findWordsWith, readWord } from './words/find-words.js';
import type { TextPart } from './words/text-part.js';
import type { WordPart } from './words/word-part.js';

const DEFAULT_MAX = 20;
/** Each has a bit of its own in the marks of a text. */
const MAX_WORDS = 8;
/** So much of what a text with all the words would get is needed: one that has less is about something else. */
const LEAST_SHARE = 0.1;
/** Added to what was counted, so that a handful of memories does not decide which words are rare. */
const ASSUMED = { memories: 300, withWord: 3 };
/** The usual numbers of BM25: how little a word says when it comes again, and how much a long text has to hold it more often. */
const SATURATION = 1.2;
const LENGTH_WEIGHT = 0.75;

/** `forms` are the numbers of the words in each part that are forms of it. */
type WeighedWord = { rarity: number; weight: number; forms: number[][] };

/**
 * Finds memories that share words with a text, those first that hold the rarer ones and hold them more often. The score, from
 * 0 to 1, tells something else: how much of the text they share.
 */
export function searchWords(
  parts: readonly TextPart[],
  text: string,
  options: SearchOptions = {},
): (StoredEntry & { __score: number })[] {
  const words = weighWords(readQueryWords(text), parts);
  const shareOf = shareOfMarks(words);
  const averageLength = averageOf(parts);
  const { offer, isGoodEnough, best } = createBestList(options.max ?? DEFAULT_MAX, isNewer);
  const shares = new Map<StoredEntry, number>();
  for (const [place, part] of parts.entries()) {
    const { marks, ranks } = rankTexts(part, place);
    for (let number = 0; number < marks.length; number++) {
      const share = shareOf[marks[number]!]!;
      const entry = part.entries[number];
      if (share === 0 || !entry || !isGoodEnough(entry, ranks[number]!)) continue;
      if (isArchived(entry) || !matchesFilters(entry, options)) continue;
      offer(entry, ranks[number]!);
      shares.set(entry, share);
    }
  }
  // The root makes it the cosine of two texts as vectors of these words, so that limits for compared meanings fit.
  return best.map(({ item }) => ({ ...item, __score: Math.sqrt(shares.get(item)!) }));

  /** Which of the words each text of a part holds, and what they add up to. */
  function rankTexts({ words: part }: TextPart, place: number) {
    const { textStarts, texts, counts, lengths } = part;
    const marks = new Uint8Array(lengths.length);
    const ranks = new Float64Array(lengths.length);
    const found = new Uint32Array(lengths.length);
    // Half of what a word can add is reached when it stands there as often as this says.
    const least = SATURATION * (1 - LENGTH_WEIGHT);
    const forEachWord = (SATURATION * LENGTH_WEIGHT) / averageLength;
    for (const [bit, { rarity, forms }] of words.entries()) {
      const mark = 1 << bit;
      // All forms count as one word.
      for (const form of forms[place]!) {
        const end = textStarts[form + 1]!;
        for (let use = textStarts[form]!; use < end; use++) found[texts[use]!]! += counts[use]!;
      }
      for (const form of forms[place]!) {
        const end = textStarts[form + 1]!;
        for (let use = textStarts[form]!; use < end; use++) {
          const number = texts[use]!;
          const count = found[number]!;
          if (count === 0) continue;
          found[number] = 0;
          marks[number]! |= mark;
          ranks[number]! += (rarity * count) / (count + least + forEachWord * lengths[number]!);
        }
      }
    }
    return { marks, ranks };
  }
}

/** The words that tell most, these first: the rarer a word, the more it says of a memory that holds it. */
function weighWords(words: QueryWord[], parts: readonly TextPart[]): WeighedWord[] {
  const total = parts.reduce((sum, { entries, gaps }) => sum + entries.length - gaps, 0);
  return words
    .map((word) => {
      const forms = parts.map(({ words: part }) => findForms(part, word));
      const count = parts.reduce((sum, part, place) => sum + countUses(part, forms[place]!), 0);
      // A text may hold several forms.
      const rarity = Math.log((total + ASSUMED.memories) / (Math.min(count, total) + ASSUMED.withWord));
      return { rarity, weight: rarity ** 2 * word.worth, forms };
    })
    .sort((a, b) => b.weight - a.weight)
    .slice(0, MAX_WORDS);
}

function findForms(part: WordPart, wanted: QueryWord): number[] {
  if (wanted.isInside) return findWordsWith(part, wanted.stem);
  const words = findWordsFrom(part, wanted.stem);
  return wanted.ending ? words.filter((word) => isFormOf(readWord(part, word), wanted)) : words;
}

/** What was removed does not count: after the next start it is not there. */
function countUses({ words: { textStarts, texts }, entries, gaps }: TextPart, forms: number[]): number {
  let count = 0;
  for (const form of forms) {
    count += textStarts[form + 1]! - textStarts[form]!;
    if (gaps === 0) continue;
    for (let use = textStarts[form]!; use < textStarts[form + 1]!; use++) {
      if (!entries[texts[use]!]) count -= 1;
    }
  }
  return count;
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
