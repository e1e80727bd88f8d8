import { createContext, use } from 'react';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { Writing } from './writing.js';
import type { WritingState } from './writing-state.js';

export const WritingContext = createContext<Writing | null>(null);

export function useWriting(): Writing {
  const writing = use(WritingContext);
  if (!writing) throw new Error('This belongs into the writing studio');
  return writing;
}

export function useWritingState<Part>(select: (state: WritingState) => Part): Part {
  return useWriting().state(select);
}

/** For what is only there while a piece is open. */
export function usePiece(): WritingPiece {
  const piece = useWritingState((state) => state.piece);
  if (!piece) throw new Error('No piece is open');
  return piece;
}

/** Whether this step runs on the open piece. */
export function useIsRunning(step: string): boolean {
  return useWritingState(({ running, piece }) => running.has(`${piece?.id}/${step}`));
}
