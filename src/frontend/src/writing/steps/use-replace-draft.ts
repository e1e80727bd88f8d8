import { confirm } from '#lib/window/confirm.js';
import type { PieceChanges } from '#shared/writing/writing-requests.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';
import type { Proposal } from '../compare/proposals.js';
import { askPiece } from '../state/piece-document.js';
import { useWriting } from '../state/use-writing.js';
import type { Writing } from '../state/writing.js';
import { describeRollback, entryKey, findRollback } from './history-entries.js';
import { findRefinement, reviseDraft } from './latest-refinement.js';
import { useMark } from './use-mark.js';

const FALLBACK_NOTE =
  'The refiner returned suggestions but skipped the revised draft. Applied your existing draft as-is. Re-run the refiner if you want it to actually produce the revision.';
const FALLBACK_NOTE_MS = 6000;

/** Puts texts that the piece has already into the editor. `mark` names for a moment what was applied. */
export function useReplaceDraft() {
  const writing = useWriting();
  const { mark, showMark } = useMark();

  async function applyRevision(): Promise<void> {
    const piece = writing.readPiece();
    const refinement = piece && findRefinement(piece);
    if (!refinement?.result.revisedDraft)
      return tell(writing, 'No revised draft available — re-run the refiner.');
    const { inputDraft, result } = refinement;
    if (!(await reviseDraftWith(inputDraft, result.revisedDraft))) return;
    showMark('refinement', 2000);
    if (refinement.result.revisedDraftFallback) tellForMoment(writing, FALLBACK_NOTE);
  }

  /** Applies what the user has chosen of another text. Gives whether it was taken. */
  async function applyChoice(draft: string, kind: Proposal['kind']): Promise<boolean> {
    const isDone = await writing.replaceDraft(draft);
    if (isDone) showMark(kind, 2000);
    if (isDone && kind === 'final') await decideOnFinalDraft();
    return isDone;
  }

  /** Whether the user has taken it or not: files hold from now on what the editor shows. */
  function decideOnFinalDraft(): Promise<boolean> {
    const body: PieceChanges = { isFinalDraftDecided: true };
    const work = async ({ id }: { id: string }) =>
      askPiece(`/${id}`, { failure: 'Save failed', method: 'PATCH', body });
    return writing.runStep('decide', work, { failure: 'Save failed' });
  }

  async function applyFinalDraft(): Promise<void> {
    const { finalDraft, inputDraft } = writing.readPiece()?.finalizeOutput ?? {};
    if (!finalDraft) return tell(writing, 'No final draft available to apply — re-run Finalize.');
    if (!(await reviseDraftWith(inputDraft, finalDraft))) return;
    showMark('final', 2000);
    await decideOnFinalDraft();
  }

  async function rollBack(entry: RefinerHistoryEntry, position: number): Promise<void> {
    const target = findRollback(entry);
    if (!target) return tell(writing, 'Could not load that revision — its data is missing.');
    const { draft, isLegacy } = target;
    const isWanted = await confirm({
      title: isLegacy ? 'Restore this revision?' : 'Roll back the draft?',
      message: describeRollback(entry, position, isLegacy),
      confirmLabel: isLegacy ? 'Restore' : 'Roll back',
    });
    if (isWanted && (await writing.replaceDraft(draft))) showMark(entryKey(entry, position), 2500);
  }

  /** With what was written since the step began. */
  const reviseDraftWith = (inputDraft: string | undefined, revisedDraft: string) => {
    const draft = writing.readPiece()?.draft ?? '';
    return writing.replaceDraft(reviseDraft(draft, { inputDraft, revisedDraft }, writing.editor.rewrite));
  };

  return { mark, showMark, applyRevision, applyChoice, applyFinalDraft, decideOnFinalDraft, rollBack };
}

function tell(writing: Writing, error: string): void {
  writing.state.setState({ error });
}

function tellForMoment(writing: Writing, note: string): void {
  tell(writing, note);
  setTimeout(() => {
    // A failure may stand there by now.
    writing.state.setState(({ error }) => ({ error: error === note ? null : error }));
  }, FALLBACK_NOTE_MS);
}
