import { useEffect } from 'react';

/** Tells the styles of the canvas how much the drawer takes of it. */
export function useDrawerRoom(height: number): void {
  useEffect(() => {
    const { style } = document.documentElement;
    style.setProperty('--canvas-drawer-height', `${height}px`);
    return () => void style.removeProperty('--canvas-drawer-height');
  }, [height]);
}
