import { useEffect } from 'react';
import { create } from 'zustand';

/** Narrower, a screen would be crowded. */
const LEAST_WIDTH = 640;

/** Where the assistant's panel begins; null while it is closed. */
const usePanelStart = create<{ x: number | null }>(() => ({ x: null }));

/** For the panel itself. */
export function useTellPlace({ x }: { x: number }): void {
  useEffect(() => {
    usePanelStart.setState({ x });
  }, [x]);
  useEffect(() => () => usePanelStart.setState({ x: null }), []);
}

/**
 * How many pixels the screens leave to the panel at their right side, so that nothing lies below it. None where too little
 * would be left to them.
 */
export function useRoomForPanel(): number {
  return usePanelStart(({ x }) => (x !== null && x >= LEAST_WIDTH ? window.innerWidth - x : 0));
}
