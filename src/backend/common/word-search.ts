import type { StoredEntry } from './memory-entry.js';
import { type QueryWord, readQueryWords } from './query-words.js';
import { createBestList } from './search-best.js';
import { type SearchFacts, searchableFacts } from './search-facts.js';
import { matchesFilters, type SearchOptions } from './search-filters.js';
import { createRanking } from './search-ranking.js';
import type { StoredRecords } from './stored-records.js';

const DEFAULT_MAX = 20;
const MAX_WORDS = 8;
/** A memory that is less like the text is about something else. */
const LEAST_SCORE = 0.45;
/** So many memories tell well enough how common a word is. */
const SAMPLE_SIZE = 1000;
/** Added to what was counted, so that a handful of memories does not decide it. */
const ASSUMED = { memories: 300, withWord: 3 };

type Word = QueryWord & { weight: number };

/**
 * Finds memories that share words with a text, best first, with a score from 0 to 1. It serves profiles whose memories
 * cannot be compared by their meaning, as they have no vectors or no language model yet.
 */
export function searchWords(
  records: StoredRecords,
  text: string,
  options: SearchOptions = {},
): (StoredEntry & { __score: number })[] {
  const memories = searchableFacts(records.memories());
  const words = weighWords(readQueryWords(text), memories);
  const { rank } = createRanking(records, options);
  const { offer, best } = createBestList<{ facts: SearchFacts; score: number }>(options.max ?? DEFAULT_MAX);
  for (const facts of memories) {
    const score = scoreOf(words, facts.lowerCaseText);
    if (score > 0 && matchesFilters(facts.entry, options)) {
      offer({ facts, score }, rank(facts, score));
    }
  }
  return best.map(({ item }) => ({ ...item.facts.entry, __score: item.score }));
}

/** The words that tell most, these first: the rarer a word, the more it says of a memory that holds it. */
function weighWords(words: QueryWord[], memories: SearchFacts[]): Word[] {
  const step = Math.ceil(memories.length / SAMPLE_SIZE);
  const sample = memories.filter((_, place) => place % step === 0);
  return words
    .map((word) => {
      const count = sample.filter(({ lowerCaseText }) => holds(lowerCaseText, word)).length;
      const rarity = Math.log((sample.length + ASSUMED.memories) / (count + ASSUMED.withWord));
      return { ...word, weight: rarity ** 2 * word.worth };
    })
    .sort((a, b) => b.weight - a.weight)
    .slice(0, MAX_WORDS);
}

function holds(lowerCaseText: string, { stem, pattern }: QueryWord): boolean {
  // The plain search is many times faster, and mostly finds nothing.
  return lowerCaseText.includes(stem) && pattern.test(lowerCaseText);
}

/**
 * The cosine of two texts as vectors of these words, so that the limits for compared meanings fit here too; 0 when it is
 * below the least that counts.
 */
function scoreOf(words: Word[], lowerCaseText: string): number {
  const total = words.reduce((sum, { weight }) => sum + weight, 0);
  const needed = total * LEAST_SCORE ** 2;
  let found = 0;
  let open = total;
  for (const word of words) {
    // Most texts hold none of the rare words, which come first, and need no look at the others.
    if (found + open < needed) return 0;
    open -= word.weight;
    if (holds(lowerCaseText, word)) found += word.weight;
  }
  return found > 0 && found >= needed ? Math.sqrt(found / total) : 0;
}
