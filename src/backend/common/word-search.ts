import type { StoredEntry } from './memory-entry.js';
import { createBestList } from './search-best.js';
import { type SearchFacts, searchableFacts } from './search-facts.js';
import { matchesFilters, type SearchOptions } from './search-filters.js';
import { createRanking } from './search-ranking.js';
import type { StoredRecords } from './stored-records.js';

const DEFAULT_MAX = 20;
const MAX_WORDS = 12;
const SHORTEST_WORD = 4;
/** Long words count by their beginning, so that "seasick" finds "seasickness". */
const STEM_LENGTH = 6;
/** A memory that is less like the text is about something else. */
const LEAST_SCORE = 0.5;

/** They stand in every question and say nothing of what it is about. */
const COMMON_WORDS = new Set(
  (
    'about after again also always another anything because been before being could does doing during each earlier ' +
    'even ever every from gave give going have having help here into just know last like list made make many maybe ' +
    'mean mention mentioned more most much must need only other over please really recall remember right said same ' +
    'show should some something still such take talk talked tell than thank thanks that their them then there these ' +
    'they thing things think this those time told under until very want were what when where which while will with ' +
    'without would write your yours'
  ).split(' '),
);

type Word = { stem: string; start: RegExp; weight: number };

/**
 * Finds memories that share words with a text, best first, with a score from 0 to 1. It serves profiles whose memories
 * cannot be compared by their meaning, as they have no vectors or no language model yet.
 */
export function searchWords(
  records: StoredRecords,
  text: string,
  options: SearchOptions = {},
): (StoredEntry & { __score: number })[] {
  const words = readWords(text);
  const { rank } = createRanking(records, options);
  const { offer, best } = createBestList<{ facts: SearchFacts; score: number }>(options.max ?? DEFAULT_MAX);
  for (const facts of searchableFacts(records.memories())) {
    const score = scoreOf(words, facts.lowerCaseText);
    if (score >= LEAST_SCORE && matchesFilters(facts.entry, options)) {
      offer({ facts, score }, rank(facts, score));
    }
  }
  return best.map(({ item }) => ({ ...item.facts.entry, __score: item.score }));
}

function readWords(text: string): Word[] {
  const words = text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];
  const stems = new Map<string, Word>();
  for (const word of words) {
    if (word.length < SHORTEST_WORD || COMMON_WORDS.has(word)) continue;
    const stem = word.slice(0, STEM_LENGTH);
    // In every language the long words say most.
    const weight = word.length ** 2;
    if (!stems.has(stem))
      stems.set(stem, { stem, start: new RegExp(`(?<![\\p{L}\\p{N}])${stem}`, 'u'), weight });
  }
  return [...stems.values()].sort((a, b) => b.weight - a.weight).slice(0, MAX_WORDS);
}

/** The cosine of two texts as vectors of these words, so that the limits for compared meanings fit here too. */
function scoreOf(words: Word[], lowerCaseText: string): number {
  let found = 0;
  let total = 0;
  for (const { stem, start, weight } of words) {
    total += weight;
    // The plain search is many times faster, and mostly finds nothing.
    if (lowerCaseText.includes(stem) && start.test(lowerCaseText)) found += weight;
  }
  return total === 0 ? 0 : Math.sqrt(found / total);
}
