import { useEffect, useRef, useState } from 'react';
import { StillSun } from './still-sun.js';
import type { SunView } from './sun-views.js';

// How long the sun stands still before the 3-D kit is loaded: most waits are over by then.
const PATIENCE_MS = 400;

type SunProps = {
  view: SunView;
  /** Somebody waits at it: it moves for as long as that takes. */
  isWaitingSign?: boolean;
};

/** Fills its parent. The sun stands still until the 3-D kit and the model have arrived, then it moves. */
export function Sun({ view, isWaitingSign = false }: SunProps) {
  const host = useRef<HTMLSpanElement>(null);
  const [isMoving, setIsMoving] = useState(false);

  useEffect(() => {
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
    let stop: (() => void) | null = null;
    let isOver = false;

    async function start() {
      const { drawSun } = await import('./sun-scene.js');
      if (isOver || !host.current) return;
      const end = await drawSun(host.current, view, isWaitingSign);
      if (isOver) return end();
      stop = end;
      setIsMoving(true);
    }
    const timer = setTimeout(() => {
      // A machine without 3-D keeps the still sun; a waiting sign is no reason to fail.
      start().catch(() => {});
    }, PATIENCE_MS);

    return () => {
      isOver = true;
      clearTimeout(timer);
      stop?.();
      setIsMoving(false);
    };
  }, [view, isWaitingSign]);

  return (
    <span ref={host} aria-hidden className="relative block size-full overflow-hidden [&>canvas]:absolute">
      <StillSun view={view} isGone={isMoving} />
    </span>
  );
}
