import { createContext, use } from 'react';
import type { WritingPiece } from '../../../../shared/writing.js';
import type { Studio } from './studio.js';
import type { StudioState } from './studio-state.js';

export const StudioContext = createContext<Studio | null>(null);

export function useStudio(): Studio {
  const studio = use(StudioContext);
  if (!studio) throw new Error('This belongs into the writing studio');
  return studio;
}

export function useStudioState<Part>(select: (state: StudioState) => Part): Part {
  return useStudio().state(select);
}

/** For what is only there while a piece is open. */
export function usePiece(): WritingPiece {
  const piece = useStudioState((state) => state.piece);
  if (!piece) throw new Error('No piece is open');
  return piece;
}

/** Whether this step runs on the open piece. */
export function useIsRunning(step: string): boolean {
  return useStudioState(({ running, piece }) => running.has(`${piece?.id}/${step}`));
}
