import { useEffect, useState } from 'react';
import type { Rect, TutorialStep } from './tutorial.js';

/** By then a screen that the step has just opened is there. */
const SECOND_LOOK_MS = 300;

/** Where the element of a step is; null for a step without one, and while it cannot be found. */
export function useTargetRect({ id, target }: TutorialStep): Rect | null {
  const [rect, setRect] = useState<Rect | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new step with the same target may stand elsewhere
  useEffect(() => {
    const locate = () => setRect(target ? findRect(target) : null);
    locate();
    const timer = setTimeout(locate, SECOND_LOOK_MS);
    window.addEventListener('resize', locate);
    return () => {
      clearTimeout(timer);
      window.removeEventListener('resize', locate);
    };
  }, [id, target]);

  return rect;
}

function findRect(target: string): Rect | null {
  const element = document.querySelector(`[data-tutorial="${CSS.escape(target)}"]`) ?? select(target);
  if (!element) return null;
  const { top, bottom } = element.getBoundingClientRect();
  if (bottom < 0 || top > window.innerHeight) element.scrollIntoView({ block: 'center', inline: 'nearest' });
  const { top: finalTop, left, width, height } = element.getBoundingClientRect();
  return { top: finalTop, left, width, height };
}

function select(selector: string): Element | null {
  try {
    return document.querySelector(selector);
  } catch {
    // A name that no element bears need not be a selector.
    return null;
  }
}
