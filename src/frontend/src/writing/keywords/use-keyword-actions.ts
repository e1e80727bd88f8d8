/*
 * Compares found phrases with the open piece's keywords and saves the ones the user picks. The
 * checks use the keywords of the current render.
 */
import { usePiece, useWriting } from '../state/use-writing.js';

export const MAX_RELATED = 30;

/** What the tables of found phrases do with them. Letter case never matters. */
export function useKeywordActions() {
  const writing = useWriting();
  const { targetKeyword, relatedKeywords } = usePiece();
  // Spaces at the ends are ignored too.
  const isSame = (one: string, other: string) => one.trim().toLowerCase() === other.trim().toLowerCase();
  const isRelated = (phrase: string) => relatedKeywords.some((keyword) => isSame(keyword, phrase));
  return {
    isTarget: (phrase: string) => isSame(targetKeyword, phrase),
    isRelated,
    isFull: relatedKeywords.length >= MAX_RELATED,
    setTarget: (phrase: string) => void writing.savePiece({ targetKeyword: phrase }),
    addRelated: (phrase: string) => {
      // Checked here as well as in the buttons, so a duplicate or a phrase beyond the limit is
      // dropped silently.
      if (isRelated(phrase) || relatedKeywords.length >= MAX_RELATED) return;
      void writing.savePiece({ relatedKeywords: [...relatedKeywords, phrase] });
    },
  };
}
