import { withDraftTitle } from '#shared/writing/draft-title.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { PieceEdits } from './piece-changes.js';
import type { PieceDocument, WritingStore } from './writing-state.js';

/** What the parts of the screen do with the open piece. */
export function createOpenPiece(state: WritingStore) {
  let stopMirroring = () => {};

  const getOpen = () => state.getState().open;

  /** Puts a piece on the screen, or none. What was typed into the one before goes on to the server by itself. */
  function place(open: PieceDocument | null): void {
    stopMirroring();
    stopMirroring = open?.state.subscribe(({ item }) => state.setState({ piece: item })) ?? (() => {});
    const piece = open?.read() ?? null;
    if (piece) {
      const { writingType } = piece;
      // Back on the shelf, a new piece would else be hidden behind those of another kind.
      state.setState(({ shelfType }) => ({
        writingType,
        shelfType: shelfType === 'all' ? 'all' : writingType,
      }));
    }
    state.setState({ open, piece, error: null });
  }

  /** The open piece with what was typed until now. */
  function readPiece(): WritingPiece | null {
    return getOpen()?.read() ?? null;
  }

  /** Shows at once what the user has changed, and saves it a moment later. */
  function editPiece(changes: PieceEdits): void {
    getOpen()?.edit(changes);
  }

  /** Saves the open piece as it is now, with these changes. Null when it failed, which the screen then says. */
  async function savePiece(changes: PieceEdits = {}): Promise<WritingPiece | null> {
    const open = getOpen();
    if (!open) return null;
    open.edit(changes);
    return (await open.save()) ? open.readStored() : null;
  }

  /** False, after the screen has said why, where something could not be saved. */
  async function saveAll(): Promise<boolean> {
    return (await getOpen()?.save()) ?? true;
  }

  /**
   * Another draft for the open piece, at the user's wish. The one before stays in the history, and the server takes the
   * title from a new heading.
   */
  async function replaceDraft(draft: string): Promise<boolean> {
    return (await getOpen()?.replace((piece) => ({ ...piece, draft }))) ?? false;
  }

  /** Takes over what a step has made of the piece, unless another one is open by now. */
  async function takeAnswer(answer: WritingPiece): Promise<void> {
    const open = getOpen();
    if (open?.id() === answer.id) await open.adopt(answer);
  }

  /** Writes the title into the heading of the draft, and saves both. */
  async function syncTitleToDraft(): Promise<void> {
    const open = getOpen();
    // The title is often left by a click into the draft. The editor is looking for the place of the click just now, and
    // would not find it in another text.
    await null;
    if (!open) return;
    const { draft, title, writingType } = open.read();
    open.edit({ draft: withDraftTitle(draft, title, writingType) });
    await open.save();
  }

  return {
    place,
    readPiece,
    editPiece,
    savePiece,
    saveAll,
    replaceDraft,
    takeAnswer,
    syncTitleToDraft,
    editor: {
      /** Texts that only differ in their signs become the same. */
      rewrite: (draft: string) => getOpen()?.editor.rewrite(draft) ?? draft,
      getHandle: () => getOpen()?.editor.getHandle() ?? null,
    },
  };
}
