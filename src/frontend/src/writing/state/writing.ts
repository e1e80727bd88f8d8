import type { SourceItem, WritingPiece, WritingType } from '../../../../shared/writing.js';
import type { PieceAnswer, PieceChanges } from '../../../../shared/writing-requests.js';
import { confirm } from '../../lib/confirm.js';
import { explainFailure } from '../../lib/explain-failure.js';
import { beforePageEnds } from '../../lib/last-work.js';
import { createSaveSequencer } from '../../lib/save-sequencer.js';
import { createOpenPiece, reloadPieceList } from './open-piece.js';
import { forgetUnsavedDraft } from './unsaved-draft.js';
import { askWriting, PIECES } from './writing-requests.js';
import { createWritingStore, tellFailure, withItem, withoutItem } from './writing-state.js';

export { reloadPieceList };

export type Writing = ReturnType<typeof createWriting>;

type StepOptions = {
  /** Shown where the failure says nothing itself. */
  failure: string;
  /** It answers with another draft: nobody can type while it runs. */
  rewrites?: boolean;
};

/** The writing studio: every part of the screen changes the open piece, and runs its steps, through this. */
export function createWriting() {
  const state = createWritingStore();
  const queue = createSaveSequencer();
  const open = createOpenPiece(state, queue);

  /**
   * Runs a step on the open piece, once at a time. The piece that it gives is taken over, and a failure shown. Gives whether
   * it has succeeded.
   */
  async function runStep(
    step: string,
    work: (piece: WritingPiece) => Promise<WritingPiece | null>,
    { failure, rewrites = false }: StepOptions,
  ): Promise<boolean> {
    const piece = open.readPiece();
    const key = `${piece?.id}/${step}`;
    if (!piece || state.getState().running.has(key)) return false;
    state.setState(({ running, rewriting }) => ({
      running: withItem(running, key),
      rewriting: rewrites ? withItem(rewriting, key) : rewriting,
      error: null,
    }));
    try {
      const answer = await work(piece);
      if (answer) open.takeAnswer(answer, piece);
      if (answer && rewrites) open.showStoredDraft(answer);
      void reloadPieceList();
      return true;
    } catch (error) {
      tellFailure(state, piece, explainFailure(error, { otherwise: failure }));
      return false;
    } finally {
      state.setState(({ running, rewriting }) => ({
        running: withoutItem(running, key),
        rewriting: withoutItem(rewriting, key),
      }));
    }
  }

  /** A source that was long on its way still goes to the piece that it was meant for. */
  async function addSource(pieceId: string, source: SourceItem): Promise<void> {
    const piece = open.readPiece();
    if (piece?.id === pieceId) {
      await open.savePiece({ sources: [source, ...piece.sources] });
      return;
    }
    const body: PieceChanges = { addSources: [source] };
    await queue.run(() =>
      askWriting(`${PIECES}/${pieceId}`, { failure: 'Save failed', method: 'PATCH', body }),
    );
    void reloadPieceList();
  }

  async function openPiece(id: string): Promise<void> {
    const { piece, openingId } = state.getState();
    // Whoever goes back to the open piece wants no other any more.
    if (id === piece?.id) return state.setState({ openingId: null });
    if (id === openingId) return;
    state.setState({ openingId: id, error: null });
    const isWanted = () => state.getState().openingId === id;
    try {
      const answer = await askWriting<PieceAnswer>(`${PIECES}/${id}`, {
        failure: 'Failed to load piece',
        method: 'GET',
      });
      if (isWanted()) await showPiece(answer.piece, isWanted);
    } catch (error) {
      if (isWanted()) state.setState({ error: explainFailure(error, { otherwise: 'Failed to load piece' }) });
    } finally {
      if (isWanted()) state.setState({ openingId: null });
    }
  }

  /** Opens a piece that is on the server, as after creating it. False where the user stays with the one before. */
  async function showPiece(piece: WritingPiece, isWanted = () => true): Promise<boolean> {
    if (!(await open.saveAll()) && !(await confirmLeaving())) return false;
    if (!isWanted()) return false;
    open.place(piece);
    return true;
  }

  async function createPiece(writingType: WritingType): Promise<void> {
    if (state.getState().isCreating) return;
    state.setState({ isCreating: true, error: null });
    try {
      const body = { writingType, title: '' };
      const { piece } = await askWriting<PieceAnswer>(PIECES, { failure: 'Create failed', body });
      await showPiece(piece);
      await reloadPieceList();
    } catch (error) {
      state.setState({ error: explainFailure(error, { otherwise: 'Failed to create piece' }) });
    } finally {
      state.setState({ isCreating: false });
    }
  }

  /** Rejects with what went wrong. */
  async function deletePiece(id: string): Promise<void> {
    await queue.run(() => askWriting(`${PIECES}/${id}`, { failure: 'Delete failed', method: 'DELETE' }));
    forgetUnsavedDraft(id);
    if (state.getState().piece?.id === id) open.place(null);
    await reloadPieceList();
  }

  /** Returns how to end: the last changes are saved when the screen or the window closes. */
  function start(): () => void {
    state.setState({ isShown: true });
    const stopWatching = beforePageEnds(open.finish);
    return () => {
      stopWatching();
      state.setState({ isShown: false });
      void open.finish();
    };
  }

  const { place: _place, finish: _finish, ...openPieceParts } = open;
  return {
    state,
    ...openPieceParts,
    start,
    runStep,
    addSource,
    openPiece,
    showPiece,
    createPiece,
    deletePiece,
  };
}

function confirmLeaving(): Promise<boolean> {
  return confirm({
    title: 'Leave this piece without saving it?',
    message: 'Its text is kept on this computer, and comes back when you open the piece again.',
    confirmLabel: 'Leave',
  });
}
