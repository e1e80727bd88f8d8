/*
 * Replaces the open draft with a text that the piece already holds: the refiner's revision, a
 * choice from it, the final draft or an entry of the history. Each way first finds its text and
 * reports through the studio's `error` when there is none. All then go through `replaceDraft`,
 * which saves what was typed, makes the new draft and saves that. The mark is shown only after
 * this second save has succeeded.
 */
import type { RefinerHistoryEntry } from '../../../../shared/writing-steps.js';
import { confirm } from '../../lib/confirm.js';
import { titleFromDraft } from '../state/draft-title.js';
import type { Studio } from '../state/studio.js';
import { useStudio } from '../state/use-studio.js';
import { describeRollback, entryKey, findRollback } from './history-entries.js';
import { findRefinement, reviseDraft } from './latest-refinement.js';
import { useMark } from './use-mark.js';

const FALLBACK_NOTE =
  'The refiner returned suggestions but skipped the revised draft. Applied your existing draft as-is. Re-run the refiner if you want it to actually produce the revision.';
const FALLBACK_NOTE_MS = 6000;

/** Puts texts that the piece has already into the editor. `mark` names for a moment what was applied. */
export function useReplaceDraft() {
  const studio = useStudio();
  const { mark, showMark } = useMark();

  async function applyRevision(): Promise<void> {
    const piece = studio.readPiece();
    const refinement = piece && findRefinement(piece);
    if (!refinement?.result.revisedDraft)
      return tell(studio, 'No revised draft available — re-run the refiner.');
    // The revision is worked into the draft as it stands after saving, not into the one read
    // above, as more may have been typed meanwhile.
    if (!(await replaceDraft(studio, (draft) => reviseDraft(draft, refinement, studio.editor.rewrite))))
      return;
    showMark('revision', 2000);
    // Told only once the draft is in place, and through the same field as errors.
    if (refinement.result.revisedDraftFallback) tellForMoment(studio, FALLBACK_NOTE);
  }

  /** Applies what the user has chosen of the revision. */
  async function applyChoice(draft: string): Promise<void> {
    if (await replaceDraft(studio, () => draft)) showMark('revision', 2000);
  }

  async function applyFinalDraft(): Promise<void> {
    const finalDraft = studio.readPiece()?.finalizeOutput?.finalDraft;
    if (!finalDraft) return tell(studio, 'No final draft available to apply — re-run Finalize.');
    if (await replaceDraft(studio, () => finalDraft)) showMark('final', 2000);
  }

  async function rollBack(entry: RefinerHistoryEntry, position: number): Promise<void> {
    const target = findRollback(entry);
    if (!target) return tell(studio, 'Could not load that revision — its data is missing.');
    const { draft, isLegacy } = target;
    // Asked before anything is saved or replaced, so declining leaves the piece untouched.
    const isWanted = await confirm({
      title: isLegacy ? 'Restore this revision?' : 'Roll back the draft?',
      message: describeRollback(entry, position, isLegacy),
      confirmLabel: isLegacy ? 'Restore' : 'Roll back',
    });
    if (isWanted && (await replaceDraft(studio, () => draft))) showMark(entryKey(entry, position), 2500);
  }

  return { mark, showMark, applyRevision, applyChoice, applyFinalDraft, rollBack };
}

/** What was typed is saved first, so that the server can keep the old draft in the history. */
async function replaceDraft(studio: Studio, makeDraft: (draft: string) => string): Promise<boolean> {
  // Remembered because another piece may be opened while the save is awaited; its draft must not
  // be overwritten with this text.
  const id = studio.readPiece()?.id;
  if (!(await studio.saveAll())) return false;
  // Read afresh, since the piece from before the save may be outdated.
  const piece = studio.readPiece();
  if (!piece || piece.id !== id) return false;
  const draft = makeDraft(piece.draft);
  const title = titleFromDraft(draft);
  // The title follows the new draft's heading, but is sent only when one was found and differs
  // from the current title. A draft without a title thus keeps the old one. Passing `draft` also
  // puts the text into the editor.
  const saved = await studio.savePiece({ draft, ...(title && title !== piece.title.trim() && { title }) });
  // `savePiece` reports its own failure and gives null, so callers need only skip the mark.
  return saved !== null;
}

function tell(studio: Studio, error: string): void {
  studio.state.setState({ error });
}

function tellForMoment(studio: Studio, note: string): void {
  tell(studio, note);
  setTimeout(() => {
    // A failure may stand there by now.
    studio.state.setState(({ error }) => ({ error: error === note ? null : error }));
  }, FALLBACK_NOTE_MS);
}
