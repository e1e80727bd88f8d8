import { useEffect, useState } from 'react';
import type { WritingPiece } from '../../../shared/writing.js';
import type { PieceAnswer } from '../../../shared/writing-requests.js';
import { raise, useWindowEvent } from '../lib/window-events.js';
import { mergeRevision } from './revisions/merge-revision.js';
import type { Studio } from './state/studio.js';
import { askStudio, PIECES } from './state/studio-requests.js';

/** Lumora knows which piece is open, and may write in it. Gives the id of the piece that she is writing in. */
export function useAssistantEdits(studio: Studio): string | null {
  const [editedId, setEditedId] = useState<string | null>(null);
  const piece = studio.state((state) => state.piece);

  const publish = () => raise('kestrelbay:lumora-view-context', { piece: describePiece(piece) });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the rest of the piece is asked for when it is needed
  useEffect(publish, [piece?.id, piece?.updatedAt]);
  useWindowEvent('kestrelbay:request-view-context-republish', publish);

  useWindowEvent('kestrelbay:lumora-editing-piece', (edit) => {
    if (edit.phase === 'done') return setEditedId(null);
    setEditedId(edit.pieceId ?? null);
  });
  useWindowEvent('kestrelbay:lumora-updated-piece', ({ pieceId }) => {
    if (pieceId) void studio.runStep('readEdit', (piece) => readEdit(studio, piece, pieceId), READING);
  });
  return editedId;
}

const READING = { failure: 'Failed to load what Lumora has written' };

/** Shows what she has written. What the user typed meanwhile stays in it. */
async function readEdit(studio: Studio, before: WritingPiece, pieceId: string): Promise<null> {
  if (before.id !== pieceId) return null;
  const { piece: edited } = await askStudio<PieceAnswer>(`${PIECES}/${pieceId}`, {
    method: 'GET',
    ...READING,
  });
  const base = studio.readStoredDraft();
  const current = studio.readPiece();
  if (current?.id !== pieceId || base === null) return null;
  studio.takeAnswer(edited, current);
  const isTyped = current.draft !== base;
  const { rewrite } = studio.editor;
  const merged = isTyped && mergeRevision(rewrite(base), rewrite(current.draft), rewrite(edited.draft));
  studio.showStoredDraft(edited);
  if (merged) await studio.savePiece({ draft: merged });
  return null;
}

function describePiece(piece: WritingPiece | null) {
  if (!piece) return null;
  const { id, title, writingType, updatedAt } = piece;
  return { id, title, writingType, updatedAt };
}
