import { confirm } from '#lib/window/confirm.js';
import { tellDeleted } from '#lib/window/offer-undo.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { PieceChanges } from '#shared/writing/writing-requests.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';
import type { Proposal } from '../compare/proposals.js';
import { askPiece } from '../state/piece-document.js';
import { useWriting } from '../state/use-writing.js';
import { deleteVersion, loadVersion, storeVersion } from '../state/versions.js';
import type { Writing } from '../state/writing.js';
import { describeRollback, findRollback } from './history-entries.js';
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
    const entry = piece && findRefinement(piece);
    const refinement = entry && (await loadEntry(entry));
    // The screen says already that it did not come.
    if (entry && !refinement) return;
    const { revisedDraft, revisedDraftFallback } = refinement?.result ?? {};
    if (!revisedDraft) return tell(writing, 'No revised draft available — re-run the refiner.');
    if (!(await reviseDraftWith(refinement?.inputDraft, revisedDraft))) return;
    showMark('refinement', 2000);
    if (revisedDraftFallback) tellForMoment(writing, FALLBACK_NOTE);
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
    const version = await loadEntry(entry);
    if (!version) return;
    const target = findRollback(version);
    if (!target) return tell(writing, 'Could not load that revision — its data is missing.');
    const { draft, isLegacy } = target;
    const isWanted = await confirm({
      title: isLegacy ? 'Restore this revision?' : 'Roll back the draft?',
      message: describeRollback(entry, position, isLegacy),
      confirmLabel: isLegacy ? 'Restore' : 'Roll back',
    });
    if (isWanted && (await writing.replaceDraft(draft))) showMark(entry.id!, 2500);
  }

  /** A version of the open piece with its texts. Null where that fails, which the screen then says. */
  async function loadEntry(entry: RefinerHistoryEntry): Promise<RefinerHistoryEntry | null> {
    let version: RefinerHistoryEntry | null = null;
    const work = async ({ id }: WritingPiece) => {
      version = await loadVersion(id, entry);
      return null;
    };
    await writing.runStep(`version ${entry.id}`, work, { failure: 'Failed to load the version' });
    return version;
  }

  /** With what was written since the step began. */
  const reviseDraftWith = (inputDraft: string | undefined, revisedDraft: string) => {
    const draft = writing.readPiece()?.draft ?? '';
    return writing.replaceDraft(reviseDraft(draft, { inputDraft, revisedDraft }, writing.editor.rewrite));
  };

  /** What the user has saved stays until they delete it. */
  function deleteEntry(entry: RefinerHistoryEntry): Promise<boolean> {
    const work = async ({ id }: WritingPiece) => {
      const version = await loadVersion(id, entry);
      const piece = await deleteVersion(id, entry);
      tellDeleted(entry.checkpointLabel || 'Manual checkpoint', () => storeVersion(id, version));
      return piece;
    };
    return writing.runStep('deleteVersion', work, { failure: 'Delete failed' });
  }

  return {
    mark,
    showMark,
    applyRevision,
    applyChoice,
    applyFinalDraft,
    decideOnFinalDraft,
    rollBack,
    loadEntry,
    deleteEntry,
  };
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
