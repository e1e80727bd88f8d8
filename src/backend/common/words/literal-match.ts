import type { MemoryEntry } from '../memory-entry.js';
import { countTextsWith, findWordsFrom, findWordsWith, listTextsWith, readWord } from './find-words.js';
import { foldText, WORD } from './fold-letters.js';
import { searchedText } from './text-part.js';
import type { WordPart } from './word-part.js';

type Run = { letters: string; isBeginning: boolean; isEnd: boolean };

export type LiteralMatch = ReturnType<typeof createLiteralMatch>;

/** Finds the texts that hold another one, without regard to case and accents. */
export function createLiteralMatch(text: string) {
  const wanted = foldText(text);
  const runs: Run[] = [...wanted.matchAll(WORD)].map(({ 0: letters, index }) => ({
    letters,
    isBeginning: index > 0,
    isEnd: index + letters.length < wanted.length,
  }));
  // A single run of letters stands in every text that has such a word.
  const isCertain = wanted === (runs[0]?.letters ?? '');

  /** The numbers of the texts that hold the wanted one, as far as their words tell. */
  function findCandidates(part: WordPart): readonly number[] {
    if (runs.length === 0) return [...part.lengths.keys()];
    const found = runs.map((run) => findWords(part, run));
    const counts = found.map((words) => countTextsWith(part, words));
    // The rarest leaves the fewest texts to look at.
    const rarest = counts.reduce((best, count, run) => (count < counts[best]! ? run : best), 0);
    return listTextsWith(part, found[rarest]!);
  }

  const isIn = (entry: MemoryEntry): boolean => foldText(searchedText(entry)).includes(wanted);

  /** The same for one of the candidates. */
  const isInCandidate = (entry: MemoryEntry): boolean => isCertain || isIn(entry);

  return { findCandidates, isIn, isInCandidate };
}

function findWords(part: WordPart, { letters, isBeginning, isEnd }: Run): number[] {
  const words = isBeginning ? findWordsFrom(part, letters) : findWordsWith(part, letters);
  return isEnd ? words.filter((word) => readWord(part, word).endsWith(letters)) : words;
}
