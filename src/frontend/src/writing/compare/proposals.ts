/*
 * Brings three kinds of text into the one shape that a comparison takes: the result of a
 * refinement, the final draft of a piece, and the draft that a history entry can go back to. The
 * labels differ by kind, while revisedDraft and inputDraft are what useComparison hands on to
 * reviseDraft.
 */
import type { WritingPiece } from '#shared/writing/writing.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';
import { findRollback, formatEntryTime } from '../steps/history-entries.js';

/** Another text for the piece, to be looked at within the present one before it takes its place. */
export type Proposal = {
  kind: 'refinement' | 'final' | 'earlier';
  title: string;
  applyLabel: string;
  applyHint?: string;
  revisedDraft: string;
  /** The draft that it was made from: what was written since stays. */
  inputDraft?: string;
};

/**
 * A result without a revised draft gives an empty text instead of null, and useComparison then
 * compares the present draft with itself.
 */
export function proposeRefinement({ inputDraft, result }: RefinerHistoryEntry): Proposal {
  return {
    kind: 'refinement',
    title: 'Latest Refinement',
    applyLabel: 'Apply Selected Changes',
    applyHint:
      'Apply your per-change accept/reject decisions to the draft. Pending (untouched) changes default to accept.',
    revisedDraft: result.revisedDraft ?? '',
    inputDraft,
  };
}

/**
 * A piece that was not finalized has no finalizeOutput, and an absent or empty final draft gives
 * null, not an empty proposal.
 */
export function proposeFinalDraft({ finalizeOutput }: WritingPiece): Proposal | null {
  const { finalDraft, inputDraft } = finalizeOutput ?? {};
  return finalDraft
    ? {
        kind: 'final',
        title: 'Finalize Output',
        applyLabel: 'Apply Final Draft',
        revisedDraft: finalDraft,
        inputDraft,
      }
    : null;
}

/**
 * Unlike the other two, this one names no inputDraft.
 */
export function proposeEarlierDraft(entry: RefinerHistoryEntry): Proposal | null {
  const { draft } = findRollback(entry) ?? {};
  const time = formatEntryTime(entry);
  return draft
    ? {
        kind: 'earlier',
        title: time ? `The draft of ${time}` : 'An earlier draft',
        applyLabel: 'Roll back',
        revisedDraft: draft,
      }
    : null;
}
