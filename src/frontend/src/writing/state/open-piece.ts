import type { SourceItem, WritingPiece } from '../../../../shared/writing.js';
import type { PieceAnswer, PieceChanges } from '../../../../shared/writing-requests.js';
import { explainFailure } from '../../lib/explain-failure.js';
import type { SaveSequencer } from '../../lib/save-sequencer.js';
import { showToast } from '../../lib/toast.js';
import { reloadAnswers } from '../../lib/use-answer.js';
import { createDraftEditor } from './draft-editor.js';
import { withDraftTitle } from './draft-title.js';
import { type EditableFields, findChanges, mergeAnswer } from './piece-changes.js';
import { createStoredPiece, noteStoredDraft, type StoredPiece, withTitle } from './stored-piece.js';
import { findUnsavedDraft, forgetUnsavedDraft, keepUnsavedDraft } from './unsaved-draft.js';
import { askWriting, PIECES } from './writing-requests.js';
import { isRewritten, tellFailure, type WritingStore } from './writing-state.js';

type Edits = Partial<EditableFields & { sources: SourceItem[] }>;

const PAUSE_MS = 1000;

/**
 * The open piece, and the way of its changes to the server. It is unsaved for as long as it differs from what the server has
 * acknowledged: no answer ever takes away what was typed since.
 */
export function createOpenPiece(state: WritingStore, queue: SaveSequencer) {
  const editor = createDraftEditor();
  let stored: StoredPiece | null = null;
  let saveTimer: ReturnType<typeof setTimeout> | undefined;

  /** Puts a piece that the server has on the screen, or none. What was typed into the one before must be saved. */
  function place(answer: WritingPiece | null): void {
    const piece = answer && withTitle(answer);
    // The old editor stays a moment longer, and its text belongs to the old piece.
    editor.attach(null, '');
    clearTimeout(saveTimer);
    saveTimer = undefined;
    stored = piece && createStoredPiece(piece);
    const unsaved = piece && findUnsavedDraft(piece);
    if (stored && unsaved && unsaved.base !== stored.draft) stored.replacement = {};
    state.setState({
      piece: piece && unsaved ? { ...piece, draft: unsaved.draft } : piece,
      error: null,
      saving: 'saved',
      ...(piece && { writingType: piece.writingType }),
    });
    if (!unsaved) return;
    showToast('Text that could not be saved last time is back.');
    saveSoon();
  }

  /** The open piece with what was typed until now. */
  function readPiece(): WritingPiece | null {
    const { piece } = state.getState();
    const draft = editor.read() ?? piece?.draft;
    if (!piece || draft === undefined || draft === piece.draft) return piece;
    const current = { ...piece, draft };
    state.setState({ piece: current });
    // The editor does not report any more what was read.
    saveSoon();
    return current;
  }

  function isUnsaved(): boolean {
    const piece = readPiece();
    if (!piece || !stored) return false;
    return piece.draft !== stored.draft || Object.keys(findChanges(piece, stored.piece)).length > 0;
  }

  function saveSoon(): void {
    state.setState({ saving: 'pending' });
    saveTimer ??= setTimeout(savePiece, PAUSE_MS);
  }

  /** Shows at once what the user has changed, and saves it a moment later. */
  function editPiece(changes: Edits): void {
    const { piece } = state.getState();
    if (!piece) return;
    state.setState({ piece: { ...piece, ...changes } });
    saveSoon();
  }

  /** What the editor reports after a pause, and before it goes away. */
  function noteTyping(pieceId: string, written: string): unknown {
    const { piece } = state.getState();
    if (piece?.id !== pieceId) return;
    state.setState({ piece: { ...piece, draft: editor.toDraft(written) } });
    if (isUnsaved()) return savePiece();
    state.setState({ saving: 'saved' });
  }

  /**
   * Saves the open piece as it is now, with these changes; a new `draft` also replaces the text in the editor. Saves reach
   * the server in the order of the calls. Null when it failed, which the screen then says.
   */
  async function savePiece({
    draft,
    ...changes
  }: Edits & { draft?: string } = {}): Promise<WritingPiece | null> {
    const piece = readPiece();
    const server = stored;
    clearTimeout(saveTimer);
    saveTimer = undefined;
    if (!piece || !server) return null;
    const sent = { ...piece, ...changes, draft: draft ?? piece.draft };
    if (sent.draft !== piece.draft) {
      editor.show(sent.draft);
      server.replacement = {};
    }
    state.setState({ piece: sent, saving: 'pending' });
    try {
      const answer = await queue.run(() => sendPiece(sent, server, server.replacement));
      if (stored === server) {
        if (isUnsaved()) saveSoon();
        else {
          forgetUnsavedDraft(sent.id);
          state.setState({ saving: 'saved' });
        }
      }
      void reloadPieceList();
      return answer;
    } catch (error) {
      const latest = stored === server ? readPiece()! : sent;
      if (latest.draft !== server.draft) {
        keepUnsavedDraft(sent.id, { draft: latest.draft, base: server.draft });
      }
      tellFailure(state, sent, explainFailure(error, { otherwise: 'Failed to save piece' }));
      if (stored === server) state.setState({ saving: 'failed' });
      return null;
    }
  }

  async function sendPiece(
    sent: WritingPiece,
    server: StoredPiece,
    replacement: object | null,
  ): Promise<WritingPiece> {
    // A step may be storing a new draft just now, which the old one would replace.
    const isBeingRewritten = isRewritten(state.getState(), sent.id) && sent.draft === server.draft;
    const body: PieceChanges = {
      ...findChanges(sent, server.piece),
      ...(!isBeingRewritten && { draft: sent.draft, ...(!replacement && { draftBase: server.draftBase }) }),
    };
    const { piece } = await askWriting<PieceAnswer>(`${PIECES}/${sent.id}`, {
      failure: 'Save failed',
      method: 'PATCH',
      body,
    });
    if (server.replacement === replacement) server.replacement = null;
    if (!isBeingRewritten) noteStoredDraft(server, sent.draft);
    takeAnswer(piece, sent);
    return piece;
  }

  /** For what replaces text: false, after the screen has said why, where something could not be saved. */
  async function saveAll(): Promise<boolean> {
    for (;;) {
      await queue.run(async () => {});
      if (!isUnsaved()) return true;
      if (!(await savePiece())) return false;
    }
  }

  /** Writes the title into the heading of the draft, and saves both. */
  async function syncTitleToDraft(): Promise<void> {
    // The title is often left by a click into the draft. The editor is looking for the place of the click just now, and
    // would not find it in another text.
    await null;
    const piece = readPiece();
    if (!piece) return;
    const draft = withDraftTitle(piece.draft, piece.title);
    if (draft !== piece.draft && !isRewritten(state.getState(), piece.id)) {
      editor.show(draft);
      state.setState({ piece: { ...piece, draft } });
    }
    await savePiece();
  }

  /**
   * Takes over what a step has made of the piece, unless another one is open by now. `since` is the piece as it was when the
   * step began: what the user has changed after that stays.
   */
  function takeAnswer(answer: WritingPiece, since: WritingPiece): void {
    const piece = readPiece();
    // An answer that was overtaken holds nothing that the newer one does not.
    if (!stored || piece?.id !== answer.id || answer.updatedAt < stored.piece.updatedAt) return;
    stored.piece = withTitle(answer);
    state.setState({ piece: mergeAnswer(stored.piece, piece, since) });
  }

  /** Shows a draft that the server has already, or what has become of it. */
  function showStoredDraft({ id, draft }: WritingPiece, shown = draft): void {
    const { piece } = state.getState();
    if (!stored || piece?.id !== id) return;
    editor.show(shown);
    noteStoredDraft(stored, draft);
    stored.replacement = null;
    state.setState({ piece: { ...piece, draft: shown }, saving: 'saved' });
  }

  /** For a window that may close before the answer comes. */
  function finish(): unknown {
    if (!isUnsaved()) return;
    const { piece } = state.getState();
    if (piece && stored && piece.draft !== stored.draft) {
      keepUnsavedDraft(piece.id, { draft: piece.draft, base: stored.draft });
    }
    return savePiece();
  }

  return {
    editor,
    place,
    readPiece,
    editPiece,
    noteTyping,
    savePiece,
    saveAll,
    syncTitleToDraft,
    takeAnswer,
    showStoredDraft,
    /** The piece that the open one grew from. */
    readStored: (): WritingPiece | null => stored && { ...stored.piece, draft: stored.draft },
    finish,
  };
}

export async function reloadPieceList(): Promise<void> {
  await reloadAnswers(PIECES);
}
