import { foldText, WORD } from '#shared/texts/fold-text.js';
import type { MemoryEntry } from '../records/memory-entry.js';
import {
  countTextsWith,
  findWord,
  findWordsFrom,
  findWordsWith,
  listTextsWith,
  readWord,
} from './find-words.js';
import { searchedText } from './text-part.js';
import type { WordPart } from './word-part.js';

type Run = { letters: string; isBeginning: boolean; isEnd: boolean };

/** So few texts are read sooner than further words are looked up. */
const FEW_TEXTS = 10;

export type LiteralMatch = ReturnType<typeof createLiteralMatch>;

/** Finds the texts that hold another one, without regard to case and accents. */
export function createLiteralMatch(text: string) {
  const wanted = foldText(text);
  const runs: Run[] = [...wanted.matchAll(WORD)].map(({ 0: letters, index }) => ({
    letters,
    isBeginning: index > 0,
    isEnd: index + letters.length < wanted.length,
  }));
  const reversed = runs.toReversed();
  /** A single run of letters stands in every text that has such a word. */
  const isCertain = wanted === (runs[0]?.letters ?? '');

  /** The numbers of the texts that hold the wanted one, as far as their words tell. */
  function findCandidates(part: WordPart): readonly number[] {
    if (runs.length === 0) return [...part.lengths.keys()];
    let rarest: number[] = [];
    let fewest = Number.POSITIVE_INFINITY;
    // The first run of letters comes last, since it may begin within a word, so that all words have to be read for
    // it.
    for (const run of reversed) {
      const words = findWords(part, run);
      const count = countTextsWith(part, words);
      if (count < fewest) [rarest, fewest] = [words, count];
      if (fewest <= FEW_TEXTS) break;
    }
    return listTextsWith(part, rarest);
  }

  const isIn = (entry: MemoryEntry): boolean => foldText(searchedText(entry)).includes(wanted);

  /** Whether one of the candidates holds the wanted text; often its words have told that already. */
  const isInCandidate = (entry: MemoryEntry): boolean => isCertain || isIn(entry);

  return { isCertain, findCandidates, isIn, isInCandidate };
}

function findWords(part: WordPart, { letters, isBeginning, isEnd }: Run): number[] {
  if (isBeginning && isEnd) return findWord(part, letters);
  const words = isBeginning ? findWordsFrom(part, letters) : findWordsWith(part, letters);
  return isEnd ? words.filter((word) => readWord(part, word).endsWith(letters)) : words;
}
