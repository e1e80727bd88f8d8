import { type RefObject, useEffect, useRef } from 'react';
import type { Room } from './near-view.js';

/** The size of the canvas. To ask the element itself makes the browser lay out first all that has changed since. */
export function useRoom(element: HTMLElement): RefObject<Room> {
  const room = useRef<Room>(element);
  useEffect(() => {
    const observer = new ResizeObserver(() => {
      const { clientWidth, clientHeight } = element;
      room.current = { clientWidth, clientHeight };
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, [element]);
  return room;
}
