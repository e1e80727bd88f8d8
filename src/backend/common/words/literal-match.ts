import type { MemoryEntry } from '../memory-entry.js';
import { findWordsFrom, findWordsWith, listTextsWith, readWord } from './find-words.js';
import { foldText, WORD } from './fold-letters.js';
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
    const found = runs.map((run) => listTextsWith(part, findWords(part, run)));
    return found.reduce((best, texts) => (texts.length < best.length ? texts : best));
  }

  function isIn({ content }: MemoryEntry): boolean {
    return isCertain || foldText(content).includes(wanted);
  }

  return { findCandidates, isIn };
}

function findWords(part: WordPart, { letters, isBeginning, isEnd }: Run): number[] {
  const words = isBeginning ? findWordsFrom(part, letters) : findWordsWith(part, letters);
  return isEnd ? words.filter((word) => readWord(part, word).endsWith(letters)) : words;
}
