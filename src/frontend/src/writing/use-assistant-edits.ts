import { useEffect, useRef, useState } from 'react';
import { useFollowing } from '#lib/documents/use-following.js';
import { raise, useWindowEvent } from '#lib/window/window-events.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import { watchWords } from './mark-new-words.js';
import type { Writing } from './state/writing.js';
import type { PieceDocument } from './state/writing-state.js';

/** Lumora knows which piece is open, and may write in it. Gives the id of the piece that she is writing in. */
export function useAssistantEdits(writing: Writing): string | null {
  const [editedId, setEditedId] = useState<string | null>(null);
  const piece = writing.state((state) => state.piece);
  const open = writing.state((state) => state.open);
  useFollowing(open);

  const publish = () => raise('kestrelbay:lumora-view-context', { piece: describePiece(piece) });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the rest of the piece is asked for when it is needed
  useEffect(publish, [piece?.id, piece?.updatedAt]);
  useWindowEvent('kestrelbay:request-view-context-republish', publish);

  // Called when her edit has arrived: the user is then offered to take it back. An edit of which no end was heard is none.
  const endEdit = useRef<(() => void) | null>(null);
  const finishEdit = () => {
    endEdit.current?.();
    endEdit.current = null;
  };
  const beginEdit = (document: PieceDocument) => {
    // She may make several at once. One without an end would keep the user's own undoing mixed up with hers.
    finishEdit();
    const markNewWords = watchWords(document.editor.getHandle()?.editor);
    const ending = new Promise<void>((resolve) => {
      endEdit.current = resolve;
    });
    void document.rewrite(() => ending).then(markNewWords);
  };

  useWindowEvent('kestrelbay:lumora-editing-piece', (edit) => {
    if (edit.phase === 'done') {
      if (edit.status === 'error') finishEdit();
      return setEditedId(null);
    }
    setEditedId(edit.pieceId ?? null);
    if (!open || edit.pieceId !== open.id()) return;
    // She reads what is stored.
    void open.save();
    beginEdit(open);
  });
  useWindowEvent('kestrelbay:lumora-updated-piece', ({ pieceId }) => {
    if (!open || pieceId !== open.id()) return;
    if (!endEdit.current) beginEdit(open);
    const read = () => open.catchUp().then(() => null);
    void writing
      .runStep('readEdit', read, { failure: 'Failed to load what Lumora has written' })
      .finally(finishEdit);
  });
  return editedId;
}

function describePiece(piece: WritingPiece | null) {
  if (!piece) return null;
  const { id, title, writingType, updatedAt } = piece;
  return { id, title, writingType, updatedAt };
}
