import { createWorkSlices } from '#base/processes/work-slices.js';
import { isArchived, type StoredEntry } from '../records/memory-entry.js';
import { createBestList, isNewer, type Scored } from '../search/search-best.js';
import { matchesFilters, type SearchOptions } from '../search/search-filters.js';
import { countUsesIn, markTextsWith, markThoseWith } from './find-words.js';
import { readQueryWords } from './query-words.js';
import type { TextPart } from './text-part.js';
import { averageLength, weighWords } from './weigh-words.js';

const DEFAULT_MAX = 20;
/** Each word has a bit of its own in the byte that tells which of them a text holds. */
const MAX_WORDS = 8;
/** A text needs this part of what one with all the words would get: one that has less is about something else. */
const LEAST_SHARE = 0.1;
/** The usual numbers of BM25: how little a word says when it comes again, and how much a long text has to repeat it. */
const SATURATION = 1.2;
const LENGTH_WEIGHT = 0.75;
/** A text that holds every word is worth so much more, also when it is long. */
const WHOLE_FACTOR = 2;
/** So many texts get a closer look, and always some more than are wanted. */
const MIN_CANDIDATES = 40;
const MORE_CANDIDATES = 20;
/** The clock is asked only once for so many texts, since that takes as long as a look at a text. */
const TEXTS_AT_ONCE = 1024;

/** A text that was found, with the part that it lies in and the words that it holds. */
type Candidate = { entry: StoredEntry; part: TextPart; place: number; number: number; marks: number };

/**
 * Finds memories that share words with a text, those first that hold the rarer ones and hold them more often. The score, from
 * 0 to 1, tells something else: how much of the text they share.
 */
export async function searchWords(
  parts: readonly TextPart[],
  text: string,
  options: SearchOptions = {},
): Promise<(StoredEntry & { __score: number })[]> {
  const words = weighWords(readQueryWords(text), parts).slice(0, MAX_WORDS);
  const shares = sumOfMarks(words.map(({ weight }) => weight));
  const isEnough = (marks: number) => shares[marks]! / shares.at(-1)! >= LEAST_SHARE;
  const rarities = sumOfMarks(words.map(({ rarity }) => rarity));
  const factorOf = (marks: number) => (marks === rarities.length - 1 ? WHOLE_FACTOR : 1);
  const halfOfWord = (SATURATION * LENGTH_WEIGHT) / averageLength(parts);
  /** How often a word has to stand in a text of this length to add half of what it can. */
  const halfOf = (length: number) => SATURATION * (1 - LENGTH_WEIGHT) + halfOfWord * length;

  const max = options.max ?? DEFAULT_MAX;
  const { offer, best } = createBestList(max, isNewerOne);
  for (const { item } of await findCandidates()) offer(item, rank(item));
  // The root makes it the cosine of two texts as vectors of these words, so that limits for compared meanings fit.
  return best.map(({ item: { entry, marks } }) => {
    return { ...entry, __score: Math.sqrt(shares[marks]! / shares.at(-1)!) };
  });

  /** The best texts if every word counted only once, which is quickly told. */
  async function findCandidates(): Promise<readonly Scored<Candidate>[]> {
    const slices = createWorkSlices();
    let entriesOf: readonly TextPart['entries'][] = parts.map(({ entries }) => entries);
    let isPaused = false;
    async function pause() {
      // A memory that is changed meanwhile leaves its part for another one, and would be missed.
      if (!isPaused) entriesOf = entriesOf.map((entries) => [...entries]);
      isPaused = true;
      await slices.next();
    }
    const count = max > 0 ? Math.max(MIN_CANDIDATES, max + MORE_CANDIDATES) : 0;
    const list = createBestList(count, isNewerOne);
    const worths = rarities.map((rarity, marks) => rarity * factorOf(marks));
    // What the shortest text would get.
    const most = worths.map((worth, marks) => (isEnough(marks) ? worth / (1 + halfOf(0)) : -1));
    let least = 0;
    const marksOf = new Uint8Array(Math.max(0, ...parts.map(({ words: { lengths } }) => lengths.length)));
    for (const [place, part] of parts.entries()) {
      if (slices.isOver()) await pause();
      marksOf.fill(0, 0, part.words.lengths.length);
      const likely = findLikely(part, place, marksOf);
      for (let start = 0; start < likely.length; start += TEXTS_AT_ONCE) {
        if (slices.isOver()) await pause();
        lookAt(part, place, marksOf, likely.slice(start, start + TEXTS_AT_ONCE));
      }
    }
    return list.best;

    /** The texts of a part that may be among the best. Notes in `marksOf` which words they hold. */
    function findLikely({ words: part }: TextPart, place: number, marksOf: Uint8Array): number[] {
      let likely: number[] = [];
      // The words that are still to come, as marks.
      let rest = most.length - 1;
      for (const [bit, { forms }] of words.entries()) {
        // Common words stand in most texts. Once the rest would be too little by itself, it is looked up only where the
        // first words were found.
        if (most[rest]! >= least) {
          markTextsWith(part, forms[place]!, marksOf, 1 << bit, likely);
        } else {
          likely = likely.filter(
            (number) => scoreOf(marksOf[number]! | rest, part.lengths[number]!) >= least,
          );
          if (likely.length === 0) break;
          markThoseWith(part, forms[place]!, marksOf, 1 << bit, likely);
        }
        rest &= ~(1 << bit);
      }
      return likely;
    }

    /** What a text gets that holds these words; less than 0 if it cannot be among the best, however short it is. */
    function scoreOf(marks: number, length: number): number {
      return most[marks]! < least ? -1 : worths[marks]! / (1 + halfOf(length));
    }

    /** Apart from the pauses, which would make each look take twice as long. */
    function lookAt(part: TextPart, place: number, marksOf: Uint8Array, numbers: readonly number[]) {
      for (const number of numbers) {
        const marks = marksOf[number]!;
        const score = scoreOf(marks, part.words.lengths[number]!);
        const entry = score < least ? undefined : entriesOf[place]![number];
        if (!entry) continue;
        const candidate = { entry, part, place, number, marks };
        if (!list.isGoodEnough(candidate, score)) continue;
        if (isArchived(entry) || !matchesFilters(entry, options)) continue;
        list.offer(candidate, score);
        if (list.best.length === count) least = list.best.at(-1)!.score;
      }
    }
  }

  function rank({ part, place, number, marks }: Candidate): number {
    const half = halfOf(part.words.lengths[number]!);
    const sum = words.reduce((total, { rarity, forms }, bit) => {
      if (!(marks & (1 << bit))) return total;
      const count = countUsesIn(part.words, forms[place]!, number);
      return total + (rarity * count) / (count + half);
    }, 0);
    return sum * factorOf(marks);
  }
}

function isNewerOne({ entry }: Candidate, other: Candidate): boolean {
  return isNewer(entry, other.entry);
}

/** The sum of the values for each combination of the words. */
function sumOfMarks(values: readonly number[]): Float64Array {
  const sums = new Float64Array(1 << values.length);
  for (const [bit, value] of values.entries()) {
    for (let marks = 0; marks < 1 << bit; marks++) sums[marks | (1 << bit)] = sums[marks]! + value;
  }
  return sums;
}
