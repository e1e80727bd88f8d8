import { create } from 'zustand';
import type { TextDocument } from '#lib/documents/text-document.js';
import { showToast } from '#lib/window/toast.js';
import type { WritingPiece, WritingType } from '#shared/writing/writing.js';

export type PieceDocument = TextDocument<WritingPiece>;

export type WritingState = {
  open: PieceDocument | null;
  /** The open piece with all that the user has changed, saved or not. */
  piece: WritingPiece | null;
  /** Of the piece that was open last. */
  writingType: WritingType;
  /** Which pieces the user wants to see of all. */
  shelfType: WritingType | 'all';
  error: string | null;
  /** The steps under way, each as `<piece id>/<step>`: other pieces can be worked on meanwhile. */
  running: ReadonlySet<string>;
  /** Those of them that give their piece another draft. */
  rewriting: ReadonlySet<string>;
  /** The piece that is on its way to the screen. */
  openingId: string | null;
  isCreating: boolean;
  /** False once the user has left the studio, while steps are still running. */
  isShown: boolean;
};

export type WritingStore = ReturnType<typeof createWritingStore>;

export function createWritingStore() {
  return create<WritingState>(() => ({
    open: null,
    piece: null,
    writingType: 'blog',
    shelfType: 'all',
    error: null,
    running: new Set(),
    rewriting: new Set(),
    openingId: null,
    isCreating: false,
    isShown: true,
  }));
}

/** Whether a piece is getting another draft. Whatever is typed there would be lost. */
export function isRewritten({ rewriting }: WritingState, pieceId: string): boolean {
  return [...rewriting].some((key) => key.startsWith(`${pieceId}/`));
}

/** What goes wrong with a piece that is not in sight must not seem to be the fault of another. */
export function tellFailure(state: WritingStore, { id, title }: WritingPiece, message: string): void {
  const { piece, isShown } = state.getState();
  if (isShown && piece?.id === id) state.setState({ error: message });
  else showToast(`${title?.trim() || 'Untitled'}: ${message}`, 8000, 'error');
}

export function withItem<Item>(items: ReadonlySet<Item>, item: Item): ReadonlySet<Item> {
  return new Set(items).add(item);
}

export function withoutItem<Item>(items: ReadonlySet<Item>, item: Item): ReadonlySet<Item> {
  return new Set([...items].filter((other) => other !== item));
}
