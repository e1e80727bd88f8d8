import { useEffect, useState } from 'react';
import { useFollowing } from '#lib/documents/use-following.js';
import { raise, useWindowEvent } from '#lib/window/window-events.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { Writing } from './state/writing.js';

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

  useWindowEvent('kestrelbay:lumora-editing-piece', (edit) => {
    if (edit.phase === 'done') return setEditedId(null);
    setEditedId(edit.pieceId ?? null);
    // She reads what is stored.
    if (edit.pieceId === open?.id()) void open?.save();
  });
  useWindowEvent('kestrelbay:lumora-updated-piece', ({ pieceId }) => {
    if (!open || pieceId !== open.id()) return;
    const read = () => open.catchUp().then(() => null);
    void writing.runStep('readEdit', read, { failure: 'Failed to load what Lumora has written' });
  });
  return editedId;
}

function describePiece(piece: WritingPiece | null) {
  if (!piece) return null;
  const { id, title, writingType, updatedAt } = piece;
  return { id, title, writingType, updatedAt };
}
