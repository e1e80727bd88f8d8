import { openDocument } from '#lib/documents/open-document.js';
import { createTextDocument } from '#lib/documents/text-document.js';
import { explainFailure } from '#lib/server/explain-failure.js';
import { loadAnswer } from '#lib/server/use-answer.js';
import { isStopped } from '#shared/values/is-stopped.js';
import type { SourceItem, WritingPiece, WritingType } from '#shared/writing/writing.js';
import type { PieceChanges, PieceList } from '#shared/writing/writing-requests.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';
import { createOpenPiece } from './open-piece.js';
import { askPiece, PIECE_KIND, reloadPieceList } from './piece-document.js';
import { isUnwritten } from './unwritten.js';
import { loadVersion, storeVersion } from './versions.js';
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
  const { place, ...open } = createOpenPiece(state);

  /**
   * Runs a step on the open piece, once at a time. The piece that it gives is taken over, and a failure shown. Gives whether
   * it has succeeded.
   */
  async function runStep(
    step: string,
    work: (piece: WritingPiece) => Promise<WritingPiece | null>,
    { failure, rewrites = false }: StepOptions,
  ): Promise<boolean> {
    const { open: document } = state.getState();
    const piece = document?.read();
    const key = `${piece?.id}/${step}`;
    if (!document || !piece || state.getState().running.has(key)) return false;
    state.setState(({ running, rewriting }) => ({
      running: withItem(running, key),
      rewriting: rewrites ? withItem(rewriting, key) : rewriting,
      error: null,
    }));
    const runWork = async () => {
      const answer = await work(piece);
      if (answer) await document.adopt(answer);
    };
    try {
      await (rewrites ? document.rewrite(runWork) : runWork());
      void reloadPieceList();
      return true;
    } catch (error) {
      if (!isStopped(error)) tellFailure(state, piece, explainFailure(error, { otherwise: failure }));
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
    await PIECE_KIND.queue.run(pieceId, () =>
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
    // What was typed last goes first.
    void open.saveAll();
    try {
      const document = await openDocument(PIECE_KIND, id);
      if (isWanted()) place(document);
    } catch (error) {
      if (isWanted()) state.setState({ error: explainFailure(error, { otherwise: 'Failed to load piece' }) });
    } finally {
      if (isWanted()) state.setState({ openingId: null });
    }
  }

  /** Opens a piece that is on the server, as after creating it. */
  function showPiece(piece: WritingPiece): void {
    place(createTextDocument(PIECE_KIND, piece));
  }

  async function createPiece(writingType: WritingType): Promise<void> {
    if (state.getState().isCreating) return;
    state.setState({ isCreating: true, error: null });
    try {
      const unwritten = await findUnwritten(writingType);
      if (unwritten) return await openPiece(unwritten);
      showPiece(await askPiece('', { failure: 'Create failed', body: { writingType, title: '' } }));
      await reloadPieceList();
    } catch (error) {
      state.setState({ error: explainFailure(error, { otherwise: 'Failed to create piece' }) });
    } finally {
      state.setState({ isCreating: false });
    }
  }

  /** Those who only looked left an empty one behind, which then is the new one. */
  async function findUnwritten(writingType: WritingType): Promise<string | undefined> {
    const list = await loadAnswer<PieceList>(PIECES).catch(() => null);
    return list?.pieces.find(
      (piece) => piece.writingType === writingType && !piece.isInMaking && isUnwritten(piece),
    )?.id;
  }

  /** Rejects with what went wrong. Gives how to bring the piece back. */
  async function deletePiece(id: string): Promise<() => Promise<void>> {
    const { open: document } = state.getState();
    const isOpen = document?.id() === id;
    if (isOpen) await document.save();
    const { piece, versions } = await PIECE_KIND.queue.run(id, async () => {
      const piece = await PIECE_KIND.load(id);
      // One by one: the whole history of a book is more than the server takes at once.
      const versions: RefinerHistoryEntry[] = [];
      for (const entry of piece.refinerHistory) versions.push(await loadVersion(id, entry));
      await askWriting(`${PIECES}/${id}`, { failure: 'Delete failed', method: 'DELETE' });
      return { piece: { ...piece, refinerHistory: [] }, versions };
    });
    if (isOpen) {
      document.drop();
      place(null);
    }
    await reloadPieceList();
    return async () => {
      await askWriting(`${PIECES}/${id}`, { failure: 'Save failed', method: 'PUT', body: piece });
      for (const version of versions) await storeVersion(id, version);
      await reloadPieceList();
    };
  }

  /** Back to all pieces. What was typed last goes on to the server by itself. */
  function closePiece(): void {
    void open.saveAll();
    place(null);
  }

  /** Returns how to end. */
  function start(): () => void {
    state.setState({ isShown: true });
    return () => state.setState({ isShown: false });
  }

  return {
    state,
    ...open,
    start,
    runStep,
    addSource,
    openPiece,
    closePiece,
    showPiece,
    createPiece,
    deletePiece,
  };
}
