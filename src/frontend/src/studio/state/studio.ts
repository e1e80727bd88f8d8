import { create } from 'zustand';
import { hashText } from '../../../../shared/hash-text.js';
import { errorMessage } from '../../../../shared/records.js';
import type { SourceItem, WritingPiece, WritingType } from '../../../../shared/writing.js';
import type { PieceAnswer, PieceChanges } from '../../../../shared/writing-requests.js';
import { confirm } from '../../lib/confirm.js';
import { beforePageEnds } from '../../lib/last-work.js';
import { showToast } from '../../lib/toast.js';
import { reloadAnswers } from '../../lib/use-answer.js';
import { createDraftEditor } from './draft-editor.js';
import { withDraftTitle } from './draft-title.js';
import { type EditableFields, findChanges, mergeAnswer } from './piece-changes.js';
import { createSaveQueue } from './save-queue.js';
import { askStudio, PIECES } from './studio-requests.js';
import { forgetUnsavedDraft, keepUnsavedDraft, readUnsavedDraft } from './unsaved-draft.js';

export type Studio = ReturnType<typeof createStudio>;

export type StudioState = {
  /** The open piece with all that the user has changed, saved or not. Its `draft` is the editor's text. */
  piece: WritingPiece | null;
  /** The kind of pieces that the list shows. */
  writingType: WritingType;
  error: string | null;
  /** The steps under way, each as `<piece id>/<step>`: other pieces can be worked on meanwhile. */
  running: ReadonlySet<string>;
  /** The piece that is on its way to the screen. */
  openingId: string | null;
  isCreating: boolean;
  saving: 'saved' | 'pending' | 'failed';
};

/** What the server has of the open piece. */
type StoredPiece = {
  piece: WritingPiece;
  /** The text that the editor's text grew from, and its hash once that is known. */
  draft: string;
  draftBase: string;
  /** Set when the editor got a text that did not grow from `draft`, which the server then keeps in the history. */
  replacement: object | null;
};

const PAUSE_MS = 1000;

/** The open piece of the writing studio: every part of the screen changes it, and runs its steps, through this. */
export function createStudio() {
  const state = create<StudioState>(() => ({
    piece: null,
    writingType: 'blog',
    error: null,
    running: new Set(),
    openingId: null,
    isCreating: false,
    saving: 'saved',
  }));
  const editor = createDraftEditor();
  const queue = createSaveQueue();
  let stored: StoredPiece | null = null;
  let saveTimer: ReturnType<typeof setTimeout> | undefined;

  /** The open piece with what was typed until now. */
  function readPiece(): WritingPiece | null {
    const { piece } = state.getState();
    const draft = editor.read() ?? piece?.draft;
    if (!piece || draft === undefined || draft === piece.draft) return piece;
    const current = { ...piece, draft };
    state.setState({ piece: current });
    return current;
  }

  function isUnsaved(): boolean {
    const piece = readPiece();
    if (!piece || !stored) return false;
    return piece.draft !== stored.draft || Object.keys(findChanges(piece, stored.piece)).length > 0;
  }

  /** Shows at once what the user has changed, and saves it a moment later. */
  function editPiece(changes: Partial<EditableFields & { sources: SourceItem[] }>): void {
    const piece = readPiece();
    if (!piece) return;
    state.setState({ piece: { ...piece, ...changes }, saving: 'pending' });
    clearTimeout(saveTimer);
    saveTimer = setTimeout(savePiece, PAUSE_MS);
  }

  /** Writes the title into the heading of the draft, and saves both. */
  async function syncTitleToDraft(): Promise<void> {
    const piece = readPiece();
    if (!piece) return;
    const draft = withDraftTitle(piece.draft, piece.title);
    if (draft !== piece.draft) {
      editor.show(draft);
      state.setState({ piece: { ...piece, draft } });
    }
    await savePiece();
  }

  /**
   * Saves the open piece as it is now, with these changes; a new `draft` also replaces the text in the editor. Saves reach
   * the server in the order of the calls. Null when it failed, which the screen then says.
   */
  async function savePiece({
    draft,
    ...changes
  }: Partial<EditableFields & { draft: string; sources: SourceItem[] }> = {}): Promise<WritingPiece | null> {
    clearTimeout(saveTimer);
    const piece = readPiece();
    const server = stored;
    if (!piece || !server) return null;
    const sent = { ...piece, ...changes, draft: draft ?? piece.draft };
    if (sent.draft !== piece.draft) {
      editor.show(sent.draft);
      server.replacement = {};
    }
    state.setState({ piece: sent, saving: 'pending' });
    const { replacement } = server;
    try {
      const answer = await queue.run(async () => {
        const body: PieceChanges = {
          ...findChanges(sent, server.piece),
          draft: sent.draft,
          ...(!replacement && { draftBase: server.draftBase }),
        };
        const { piece } = await askStudio<PieceAnswer>(`${PIECES}/${sent.id}`, {
          failure: 'Save failed',
          method: 'PATCH',
          body,
        });
        if (server.replacement === replacement) server.replacement = null;
        noteStoredDraft(server, sent.draft);
        takeAnswer(piece, sent);
        return piece;
      });
      if (state.getState().piece?.id === sent.id) {
        const isDone = !isUnsaved();
        if (isDone) forgetUnsavedDraft(sent.id);
        state.setState({ saving: isDone ? 'saved' : 'pending' });
      }
      void reloadPieceList();
      return answer;
    } catch (error) {
      keepUnsavedDraft(sent.id, { draft: readPieceOf(sent).draft, base: server.draft });
      tellFailure(sent, errorMessage(error) || 'Failed to save piece');
      if (state.getState().piece?.id === sent.id) state.setState({ saving: 'failed' });
      return null;
    }
  }

  /** For what replaces text: false, after saying why, where something typed could not be saved. */
  async function saveAll(): Promise<boolean> {
    while (isUnsaved()) if (!(await savePiece())) return false;
    return true;
  }

  /** Takes over what a step has made of the piece, unless another one is open by now. `since` is the piece as it was sent. */
  function takeAnswer(answer: WritingPiece, since: WritingPiece): void {
    const piece = readPiece();
    // One that was overtaken holds nothing that the newer one does not.
    if (!stored || piece?.id !== answer.id || answer.updatedAt < stored.piece.updatedAt) return;
    stored.piece = answer;
    state.setState({ piece: mergeAnswer(answer, piece, since) });
  }

  /** The text that the editor's text grew from. */
  const readStoredDraft = () => stored?.draft ?? null;

  /** Shows a draft that the server has already. */
  function showStoredDraft({ id, draft }: WritingPiece): void {
    const { piece } = state.getState();
    if (!stored || piece?.id !== id) return;
    editor.show(draft);
    noteStoredDraft(stored, draft);
    stored.replacement = null;
    state.setState({ piece: { ...piece, draft }, saving: 'saved' });
  }

  /**
   * Runs a step on the open piece, once at a time. Its answer is taken over, and a failure shown. `rewrites` is for those
   * that answer with another draft: nobody can type while they run. Gives whether it has succeeded.
   */
  async function runStep(
    step: string,
    work: (piece: WritingPiece) => Promise<WritingPiece | null>,
    { failure, rewrites = false }: { failure: string; rewrites?: boolean },
  ): Promise<boolean> {
    const piece = readPiece();
    const key = `${piece?.id}/${step}`;
    if (!piece || state.getState().running.has(key)) return false;
    state.setState(({ running }) => ({ running: new Set(running).add(key), error: null }));
    try {
      const answer = await work(piece);
      if (answer) takeAnswer(answer, piece);
      if (answer && rewrites) showStoredDraft(answer);
      void reloadPieceList();
      return true;
    } catch (error) {
      tellFailure(piece, errorMessage(error) || failure);
      return false;
    } finally {
      state.setState(({ running }) => ({ running: new Set([...running].filter((other) => other !== key)) }));
    }
  }

  /** A source that was long on its way still goes to the piece that it was meant for. */
  async function addSource(pieceId: string, source: SourceItem): Promise<void> {
    const piece = readPiece();
    if (piece?.id === pieceId) {
      await savePiece({ sources: [source, ...piece.sources] });
      return;
    }
    const body: PieceChanges = { addSources: [source] };
    await queue.run(() =>
      askStudio(`${PIECES}/${pieceId}`, { failure: 'Save failed', method: 'PATCH', body }),
    );
    void reloadPieceList();
  }

  async function openPiece(id: string): Promise<void> {
    const { piece, openingId } = state.getState();
    if (id === openingId || (id === piece?.id && !openingId)) return;
    state.setState({ openingId: id, error: null });
    const isWanted = () => state.getState().openingId === id;
    try {
      const { piece } = await askStudio<PieceAnswer>(`${PIECES}/${id}`, {
        failure: 'Load failed',
        method: 'GET',
      });
      if (isWanted()) await showPiece(piece, isWanted);
    } catch (error) {
      if (isWanted()) state.setState({ error: errorMessage(error) || 'Failed to load piece' });
    } finally {
      if (isWanted()) state.setState({ openingId: null });
    }
  }

  /** Opens a piece that is on the server, as after creating it. False where the user stays with the one before. */
  async function showPiece(piece: WritingPiece, isWanted = () => true): Promise<boolean> {
    if (!(await saveAll()) && !(await confirmLeaving())) return false;
    if (!isWanted()) return false;
    const unsaved = findUnsavedDraft(piece);
    stored = {
      piece,
      draft: piece.draft,
      draftBase: piece.draft,
      replacement: unsaved && unsaved.base !== piece.draft ? {} : null,
    };
    noteStoredDraft(stored, piece.draft);
    state.setState({
      piece: unsaved ? { ...piece, draft: unsaved.draft } : piece,
      writingType: piece.writingType,
      error: null,
      saving: 'saved',
    });
    if (unsaved) {
      showToast('Text that could not be saved last time is back.');
      void savePiece();
    }
    return true;
  }

  async function createPiece(writingType: WritingType): Promise<void> {
    if (state.getState().isCreating) return;
    state.setState({ isCreating: true, error: null });
    try {
      const body = { writingType, title: '' };
      const { piece } = await askStudio<PieceAnswer>(PIECES, { failure: 'Create failed', body });
      await showPiece(piece);
      await reloadPieceList();
    } catch (error) {
      state.setState({ error: errorMessage(error) || 'Failed to create piece' });
    } finally {
      state.setState({ isCreating: false });
    }
  }

  /** Rejects with what went wrong. */
  async function deletePiece(id: string): Promise<void> {
    await queue.run(() => askStudio(`${PIECES}/${id}`, { failure: 'Delete failed', method: 'DELETE' }));
    forgetUnsavedDraft(id);
    if (state.getState().piece?.id === id) {
      stored = null;
      state.setState({ piece: null, error: null, saving: 'saved' });
    }
    await reloadPieceList();
  }

  /** What the editor reports after a pause, and before it goes away. */
  function noteTyping(pieceId: string, written: string): unknown {
    const { piece } = state.getState();
    if (piece?.id !== pieceId) return;
    state.setState({ piece: { ...piece, draft: editor.toDraft(written) } });
    return isUnsaved() ? savePiece() : undefined;
  }

  /** Failures of a piece that is no longer open must not seem to be those of another. */
  function tellFailure({ id, title }: WritingPiece, message: string): void {
    if (state.getState().piece?.id === id) state.setState({ error: message });
    else showToast(`${title.trim() || 'Untitled'}: ${message}`, 8000, 'error');
  }

  function readPieceOf(sent: WritingPiece): WritingPiece {
    const piece = readPiece();
    return piece?.id === sent.id ? piece : sent;
  }

  /** Saves the last changes when the screen or the window closes. */
  function start(): () => void {
    const finish = () => {
      const piece = readPiece();
      if (!piece || !stored || !isUnsaved()) return;
      if (piece.draft !== stored.draft) {
        keepUnsavedDraft(piece.id, { draft: piece.draft, base: stored.draft });
      }
      return savePiece();
    };
    const stopWatching = beforePageEnds(finish);
    return () => {
      stopWatching();
      void finish();
    };
  }

  return {
    state,
    editor,
    start,
    readPiece,
    editPiece,
    savePiece,
    syncTitleToDraft,
    saveAll,
    takeAnswer,
    readStoredDraft,
    showStoredDraft,
    runStep,
    addSource,
    openPiece,
    showPiece,
    createPiece,
    deletePiece,
    noteTyping,
  };
}

export async function reloadPieceList(): Promise<void> {
  await reloadAnswers(PIECES);
}

function noteStoredDraft(server: StoredPiece, draft: string): void {
  server.draft = draft;
  server.draftBase = draft;
  // Shorter requests still leave a window that closes.
  void hashText(draft).then((hash) => {
    if (server.draft === draft) server.draftBase = hash;
  });
}

/** Text of the last time that never reached the server. */
function findUnsavedDraft({ id, draft, refinerHistory }: WritingPiece) {
  const unsaved = readUnsavedDraft(id);
  const hasArrived =
    unsaved?.draft === draft || refinerHistory.some(({ inputDraft }) => inputDraft === unsaved?.draft);
  if (!hasArrived) return unsaved;
  forgetUnsavedDraft(id);
  return null;
}

function confirmLeaving(): Promise<boolean> {
  return confirm({
    title: 'Leave this piece without saving it?',
    message: 'Its text is kept on this computer, and comes back when you open the piece again.',
    confirmLabel: 'Leave',
  });
}
