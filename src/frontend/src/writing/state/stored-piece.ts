import { hashText } from '../../../../shared/hash-text.js';
import type { WritingPiece } from '../../../../shared/writing.js';

/** What the server has of the open piece. */
export type StoredPiece = {
  piece: WritingPiece;
  /** The text that the editor's text grew from. Other windows may have stored another one. */
  draft: string;
  /** The same, or its hash once that is known: shorter requests still leave a window that closes. */
  draftBase: string;
  /** Set while the editor has a text that did not grow from `draft`, which the server then keeps in the history. */
  replacement: object | null;
};

export function createStoredPiece(piece: WritingPiece): StoredPiece {
  const stored: StoredPiece = { piece, draft: '', draftBase: '', replacement: null };
  noteStoredDraft(stored, piece.draft);
  return stored;
}

export function noteStoredDraft(stored: StoredPiece, draft: string): void {
  stored.draft = draft;
  stored.draftBase = draft;
  void hashText(draft).then((hash) => {
    if (stored.draft === draft) stored.draftBase = hash;
  });
}

/** Pieces of early versions may have no title yet. */
export function withTitle(piece: WritingPiece): WritingPiece {
  return { ...piece, title: piece.title ?? '' };
}
