import { useEffect, useState } from 'react';
import type { Rect, TutorialStep } from './tutorial.js';

/** A screen that the step has just opened takes its time to load, and moves what is there while it does. */
const LOOK_AGAIN_MS = 300;
/** A target that the window's lower edge cuts off is brought into view when fewer pixels of it can be seen. */
const LEAST_SEEN = 200;
/** Room for the light around the target. */
const EDGE = 8;

/** Where the element of a step is; null for a step without one, and while it cannot be found. */
export function useTargetRect({ id, target }: TutorialStep): Rect | null {
  const [rect, setRect] = useState<Rect | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new step with the same target may stand elsewhere
  useEffect(() => {
    const locate = () => {
      const found = target ? findRect(target) : null;
      setRect((known) => (JSON.stringify(found) === JSON.stringify(known) ? known : found));
    };
    locate();
    const timer = setInterval(locate, LOOK_AGAIN_MS);
    window.addEventListener('resize', locate);
    return () => {
      clearInterval(timer);
      window.removeEventListener('resize', locate);
    };
  }, [id, target]);

  return rect;
}

function findRect(target: string): Rect | null {
  const element = document.querySelector(`[data-tutorial="${CSS.escape(target)}"]`) ?? select(target);
  if (!element) return null;
  const { top, bottom } = element.getBoundingClientRect();
  const isCutOff = bottom > window.innerHeight && top > window.innerHeight - LEAST_SEEN;
  if (bottom < 0 || isCutOff) element.scrollIntoView({ block: 'center', inline: 'nearest' });
  return findVisiblePart(element);
}

/** The part of a long target that can be seen: what was scrolled away lies below the navigation bar. */
function findVisiblePart(element: Element): Rect {
  const { top, bottom, left, width } = element.getBoundingClientRect();
  const screen = element.parentElement?.closest('.overflow-y-auto')?.getBoundingClientRect();
  const visibleTop = Math.max(top, screen ? screen.top + EDGE : top);
  const visibleBottom = Math.min(bottom, screen ? screen.bottom - EDGE : bottom);
  return { top: visibleTop, left, width, height: Math.max(0, visibleBottom - visibleTop) };
}

function select(selector: string): Element | null {
  try {
    return document.querySelector(selector);
  } catch {
    // A name that no element bears need not be a selector.
    return null;
  }
}
