import { measureShared, readSentences } from '#shared/texts/shared-sentences.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';

/** The steps whose results tell of another text than the one that is there now. */
export function findOutdated(
  piece: WritingPiece,
  /** With its texts; null while they are on their way. */
  refinement: RefinerHistoryEntry | null,
): ReadonlySet<'refine' | 'factCheck' | 'finalize'> {
  const draft = readSentences(piece.draft);
  // A word that was changed since makes no other text.
  const isOther = (...texts: (string | undefined)[]) => {
    const known = texts.filter((text) => text !== undefined && text.trim() !== '') as string[];
    return known.length > 0 && known.every((text) => measureShared(draft, readSentences(text)) < 0.5);
  };
  const { inputDraft, result } = refinement ?? {};
  const { finalizeOutput, factCheckOutput, factCheckedDraft } = piece;
  const outdated = {
    refine: isOther(inputDraft, result?.revisedDraft),
    factCheck: factCheckOutput !== null && isOther(factCheckedDraft),
    finalize: isOther(finalizeOutput?.inputDraft, finalizeOutput?.finalDraft),
  };
  return new Set((['refine', 'factCheck', 'finalize'] as const).filter((step) => outdated[step]));
}
