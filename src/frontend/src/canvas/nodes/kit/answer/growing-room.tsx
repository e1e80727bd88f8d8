import { type ReactNode, useLayoutEffect, useRef } from 'react';

const LEAST_PX = 120;
const STEP = 1.25;

/**
 * Lets a node grow in steps while a text is written in it, which are larger in a long one. With every new line, the canvas
 * would look anew for the places of all that stands below.
 */
export function GrowingRoom({ isGrowing, children }: { isGrowing: boolean; children: ReactNode }) {
  const room = useRef<HTMLDivElement>(null);
  const text = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (!isGrowing) return;
    const { style } = room.current!;
    let height = LEAST_PX;
    const observer = new ResizeObserver(() => {
      while (height < text.current!.offsetHeight) height *= STEP;
      style.minHeight = `${Math.round(height)}px`;
    });
    observer.observe(text.current!);
    return () => {
      observer.disconnect();
      style.minHeight = '';
    };
  }, [isGrowing]);
  return (
    <div ref={room}>
      <div ref={text}>{children}</div>
    </div>
  );
}
