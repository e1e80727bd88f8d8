import { useEffect } from 'react';

/** Marks the areas over which the wheel is not the widget's. */
export const KEEPS_WHEEL = 'keeps-wheel';

/**
 * Over a node the wheel scrolls what can scroll there; else it moves the canvas, as it does beside the node. With Ctrl it zooms
 * everywhere.
 */
export function useWheelOverNodes(element: HTMLElement): void {
  useEffect(() => {
    const listening = new AbortController();
    const { signal } = listening;

    function onWheel({ target, ctrlKey, metaKey }: WheelEvent): void {
      if (!(target instanceof Element)) return;
      const isKept = !ctrlKey && !metaKey && isInScrollable(target, element);
      target.closest('.nowheel')?.classList.toggle(KEEPS_WHEEL, isKept);
    }
    // It has to know before the widget does.
    element.addEventListener('wheel', onWheel, { capture: true, passive: true, signal });

    // What happens over a frame, the canvas does not hear.
    const noteKeys = ({ ctrlKey, metaKey }: KeyboardEvent) =>
      element.classList.toggle('lets-frames-through', ctrlKey || metaKey);
    window.addEventListener('keydown', noteKeys, { capture: true, signal });
    window.addEventListener('keyup', noteKeys, { capture: true, signal });
    window.addEventListener('blur', () => element.classList.remove('lets-frames-through'), { signal });
    return () => listening.abort();
  }, [element]);
}

function isInScrollable(inner: Element, outermost: Element): boolean {
  for (let area: Element | null = inner; area && area !== outermost; area = area.parentElement) {
    const isCut = area.scrollHeight > area.clientHeight;
    if (isCut && ['auto', 'scroll'].includes(getComputedStyle(area).overflowY)) return true;
  }
  return false;
}
