import { useEffect } from 'react';
import { create } from 'zustand';
import type { PanelFrame } from './panel-frame.js';

/** Where the panel stands; null while it is closed. */
const usePlace = create<{ frame: PanelFrame | null }>(() => ({ frame: null }));

/** For the panel itself. */
export function useTellPlace(frame: PanelFrame): void {
  useEffect(() => {
    usePlace.setState({ frame });
  }, [frame]);
  useEffect(() => () => usePlace.setState({ frame: null }), []);
}

/**
 * How many pixels a screen leaves to the panel at its right side, so that nothing lies below it. None where less than
 * `leastWidth` would be left to the screen itself.
 */
export function useRoomForPanel(leastWidth: number): number {
  return usePlace(({ frame }) => (frame && frame.x >= leastWidth ? window.innerWidth - frame.x : 0));
}
