import { useEffect } from 'react';
import { create } from 'zustand';

/** The least width that a screen needs beside the assistant's panel. */
const LEAST_WIDTH = 640;
/** Where a panel that lies over a screen leaves less, nobody works beside it. */
const LEAST_FREE = 440;

/** Whether a screen can still be used at the left of a panel that begins there. */
export function leavesRoom(panelStart: number): boolean {
  return panelStart >= LEAST_WIDTH;
}

/** Where the assistant's panel begins; null while it is closed. */
const usePanelStart = create<{ x: number | null }>(() => ({ x: null }));

/** Called by the assistant's panel, to tell where it begins. */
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
  return usePanelStart(({ x }) => (x !== null && leavesRoom(x) ? window.innerWidth - x : 0));
}

/** How much of a screen's width one sees beside a panel that lies over it. */
export function readFreeWidth(width: number): number {
  const { x } = usePanelStart.getState();
  return x !== null && x >= LEAST_FREE ? Math.min(width, x) : width;
}

/** Calls back when the panel opens, closes or moves. */
export const watchPanel = (onChange: () => void) => usePanelStart.subscribe(onChange);
