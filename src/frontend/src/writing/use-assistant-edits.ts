import { useEffect, useState } from 'react';
import type { WritingPiece } from '../../../shared/writing.js';
import type { PieceAnswer } from '../../../shared/writing-requests.js';
import { raise, useWindowEvent } from '../lib/window-events.js';
import { mergeRevision } from './revisions/merge-revision.js';
import type { Writing } from './state/writing.js';
import { askWriting, PIECES } from './state/writing-requests.js';

/** Lumora knows which piece is open, and may write in it. Gives the id of the piece that she is writing in. */
export function useAssistantEdits(writing: Writing): string | null {
  const [editedId, setEditedId] = useState<string | null>(null);
  const piece = writing.state((state) => state.piece);

  const publish = () => raise('kestrelbay:lumora-view-context', { piece: describePiece(piece) });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the rest of the piece is asked for when it is needed
  useEffect(publish, [piece?.id, piece?.updatedAt]);
  useWindowEvent('kestrelbay:request-view-context-republish', publish);

  useWindowEvent('kestrelbay:lumora-editing-piece', (edit) => {
    if (edit.phase === 'done') return setEditedId(null);
    setEditedId(edit.pieceId ?? null);
  });
  useWindowEvent('kestrelbay:lumora-updated-piece', ({ pieceId }) => {
    if (pieceId) void writing.runStep('readEdit', (piece) => readEdit(writing, piece, pieceId), READING);
  });
  useEffect(() => {
    // Another window may have written in it, too.
    const catchUp = () => {
      const open = writing.readPiece();
      if (open) readEdit(writing, open, open.id).catch((error) => console.error(READING.failure, error));
    };
    window.addEventListener('focus', catchUp);
    return () => window.removeEventListener('focus', catchUp);
  }, [writing]);
  return editedId;
}

const READING = { failure: 'Failed to load what Lumora has written' };

/** Shows what she has written. What the user typed meanwhile stays in it. */
async function readEdit(writing: Writing, before: WritingPiece, pieceId: string): Promise<null> {
  if (before.id !== pieceId) return null;
  const { piece: edited } = await askWriting<PieceAnswer>(`${PIECES}/${pieceId}`, {
    method: 'GET',
    ...READING,
  });
  const stored = writing.readStored();
  const current = writing.readPiece();
  if (current?.id !== pieceId || stored?.id !== pieceId) return null;
  writing.takeAnswer(edited, stored);
  // What was saved since is newer.
  if (edited.draft === stored.draft || edited.updatedAt < stored.updatedAt) return null;
  if (current.draft === stored.draft) {
    writing.showStoredDraft(edited);
    return null;
  }
  const { rewrite } = writing.editor;
  const written = rewrite(edited.draft);
  const merged = mergeRevision(rewrite(stored.draft), rewrite(current.draft), written);
  if (merged !== written) {
    writing.showStoredDraft(edited, merged);
    await writing.savePiece();
  } else if (await writing.saveAll()) {
    // The two cannot be one text. What was typed is in the history then.
    await writing.savePiece({ draft: edited.draft });
  }
  return null;
}

function describePiece(piece: WritingPiece | null) {
  if (!piece) return null;
  const { id, title, writingType, updatedAt } = piece;
  return { id, title, writingType, updatedAt };
}
