import { useMemo, useState } from 'react';
import {
  applyHunkDecisions,
  type ChangeHunk,
  compareDrafts,
  type HunkDecisions,
} from '../revisions/diff-hunks.js';
import { usePiece, useWriting } from '../state/use-writing.js';
import { reviseDraft } from '../steps/latest-refinement.js';
import type { Proposal } from './proposals.js';

export type Comparison = ReturnType<typeof useComparison>;

/** What another text would change in the draft, and which of it the user wants. */
export function useComparison() {
  const { editor } = useWriting();
  const { draft } = usePiece();
  const [proposal, setProposal] = useState<Proposal | null>(null);
  const [decisions, setDecisions] = useState<HunkDecisions>({});
  const hunks = useMemo(
    () =>
      proposal
        ? compareDrafts(draft, proposal.revisedDraft ? reviseDraft(draft, proposal, editor.rewrite) : draft)
        : [],
    [draft, proposal, editor],
  );
  return {
    proposal,
    hunks,
    // More room between two paragraphs is nothing to decide on.
    changes: hunks.filter(
      (hunk): hunk is ChangeHunk => hunk.type === 'change' && (hunk.original + hunk.revised).trim() !== '',
    ),
    decisions,
    setDecisions,
    /** The draft with what the user wants of it. */
    choose: () => applyHunkDecisions(hunks, decisions),
    show(next: Proposal | null) {
      setProposal(next);
      setDecisions({});
    },
  };
}
