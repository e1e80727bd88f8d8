import type { StoredEntry } from './memory-entry.js';
import { createBestList } from './search-best.js';
import { type SearchFacts, searchableFacts } from './search-facts.js';
import { matchesFilters, type SearchOptions } from './search-filters.js';
import { createRanking } from './search-ranking.js';
import type { StoredRecords } from './stored-records.js';

const DEFAULT_MAX = 20;
const MAX_WORDS = 12;
const SHORTEST_WORD = 3;
/** Long words count by their beginning, so that "seasick" finds "seasickness". */
const STEM_LENGTH = 6;
/** A memory that is less like the text is about something else. */
const LEAST_SCORE = 0.5;

/**
 * They stand in every question and say nothing of what it is about; the first two name the speakers in every stored
 * turn. The short ones are those of several languages.
 */
const COMMON_WORDS = new Set(
  (
    'user assistant ' +
    'add all and any are ask bad big but can did end far few fix for get got had has her him his how its let lot may ' +
    'new nor not now off old one our out own per put say see set she the too try two use via was way who why yes yet ' +
    'you aus auf bei bin bis das dem den der des die dir ein für hat ich ihm ihn ihr ist mal man mir mit nun nur sei ' +
    'sie und uns vom von vor wer wie wir zum zur aux est les lui mes moi mon par pas que qui ses sur ton une con del ' +
    'esa ese eso fue hay las los mis muy por ser soy sus tus una che gli mia mio non dat een het hoe van wat ' +
    'about after again also always another anything because been before being could does doing during each earlier ' +
    'even ever every from gave give going have having help here into just know last like list made make many maybe ' +
    'mean mention mentioned more most much must need only other over please really recall remember right said same ' +
    'show should some something still such take talk talked tell than thank thanks that their them then there these ' +
    'they thing things think this those time told under until very want were what when where which while will with ' +
    'without would write your yours'
  ).split(' '),
);

type Word = { stem: string; pattern: RegExp; weight: number };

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
    if (score > 0 && matchesFilters(facts.entry, options)) {
      offer({ facts, score }, rank(facts, score));
    }
  }
  return best.map(({ item }) => ({ ...item.facts.entry, __score: item.score }));
}

function readWords(text: string): Word[] {
  const words = new Map<string, string>();
  for (const word of text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? []) {
    if (word.length < SHORTEST_WORD || COMMON_WORDS.has(word)) continue;
    const stem = word.slice(0, STEM_LENGTH);
    if (!words.has(stem)) words.set(stem, word);
  }
  // In every language the long words say most.
  const longest = [...words].sort(([, a], [, b]) => b.length - a.length).slice(0, MAX_WORDS);
  return longest.map(([stem, { length }]) => ({ stem, pattern: matchWord(stem), weight: length ** 2 }));
}

function matchWord(stem: string): RegExp {
  // A "car" is neither a card nor a career, but "cars" are meant as well.
  const end = stem.length === SHORTEST_WORD ? 's?(?![\\p{L}\\p{N}])' : '';
  return new RegExp(`(?<![\\p{L}\\p{N}])${stem}${end}`, 'u');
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
  for (const { stem, pattern, weight } of words) {
    // Most texts hold none of the long words, which come first, and need no look at the others.
    if (found + open < needed) return 0;
    open -= weight;
    // The plain search is many times faster, and mostly finds nothing.
    if (lowerCaseText.includes(stem) && pattern.test(lowerCaseText)) found += weight;
  }
  return found > 0 && found >= needed ? Math.sqrt(found / total) : 0;
}
