/*
 * Measures an element before the first paint and again at each resize, and returns the size as
 * state, so that whoever uses it renders anew when the room changes.
 */
import { type RefObject, useLayoutEffect, useState } from 'react';

type DrawingSize = { width: number; height: number };

/**
 * An element 320 pixels wide still gets a drawing of 400.
 */
const LEAST_WIDTH = 400;
const LEAST_HEIGHT = 300;

/** The room that an element has for a drawing, in pixels. */
export function useDrawingSize(frame: RefObject<HTMLElement | null>): DrawingSize {
  const [size, setSize] = useState({ width: 1200, height: 600 });
  useLayoutEffect(() => {
    const watched = frame.current;
    if (!watched) return;
    const measure = () =>
      setSize({
        width: Math.max(watched.clientWidth, LEAST_WIDTH),
        height: Math.max(watched.clientHeight, LEAST_HEIGHT),
      });
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(watched);
    return () => observer.disconnect();
  }, [frame]);
  return size;
}
