import type { PressProfile, WritingPiece } from '#shared/writing/writing.js';
import { stripAtomicBlockLabels } from '#shared/writing/writing-labels.js';
import { isBlank } from '../../../utils/system/texts/replace-text.js';
import { stripFinalizeArtifacts } from '../draft-text/finalize-artifacts.js';
import { stripPressReleaseTail } from '../press-release/tail.js';
import { composeQuestions, composeSummary } from './assemble-final-draft.js';

/** The draft without labels and without what an earlier run has put around it. What the author wrote stays. */
export function cleanBody(piece: WritingPiece, pressProfile?: PressProfile | null): string {
  const draft = stripAtomicBlockLabels(piece.draft);
  const ownText = stripFinalizeArtifacts(draft, listWrittenBlocks(piece));
  const body =
    piece.writingType === 'press_release' ? stripPressReleaseTail(ownText, pressProfile, draft) : ownText;
  // Taken over, an empty text would cost the user the draft.
  return isBlank(body) ? draft : body;
}

/** All that finalising has ever written into this piece. Older ones tell it by their last result only. */
export function listWrittenBlocks({ finalizedBlocks, finalizeOutput }: WritingPiece): string[] {
  if (finalizedBlocks) return finalizedBlocks;
  const { bulletSummary = [], faqs = [] } = finalizeOutput ?? {};
  return composeBlocks(bulletSummary, faqs);
}

export function composeBlocks(bullets: string[], faqs: { question: string; answer: string }[]): string[] {
  return [
    ...(bullets.length > 0 ? [composeSummary(bullets)] : []),
    ...(faqs.length > 0 ? [composeQuestions(faqs)] : []),
  ];
}
