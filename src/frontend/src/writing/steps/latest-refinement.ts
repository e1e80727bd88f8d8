import type { WritingPiece } from '#shared/writing/writing.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';
import { mergeRevision } from '../revisions/merge-revision.js';

/** As the history lists it. States of the draft that were kept since have no suggestions and no revision of their own. */
export function findRefinement({ refinerHistory }: WritingPiece): RefinerHistoryEntry | undefined {
  return refinerHistory.find(({ isCheckpoint, result }) => !isCheckpoint && result);
}

/**
 * What a revision of `inputDraft` would make of a draft, with all that was written since. The editor may write the same
 * text in other signs than the model, which `rewrite` evens out.
 */
export function reviseDraft(
  draft: string,
  { inputDraft, revisedDraft }: { inputDraft?: string; revisedDraft: string },
  rewrite: (markdown: string) => string,
): string {
  if (!revisedDraft || !inputDraft || draft === inputDraft || draft === revisedDraft) return revisedDraft;
  return mergeRevision(rewrite(inputDraft), rewrite(draft), rewrite(revisedDraft));
}
