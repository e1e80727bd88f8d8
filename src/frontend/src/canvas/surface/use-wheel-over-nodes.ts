import { useEffect } from 'react';

/** Marks the areas over which the widget must not zoom. */
export const KEEPS_WHEEL = 'keeps-wheel';

/** Over a node the wheel scrolls what can scroll there; else it zooms, as it does beside the node. */
export function useWheelOverNodes(element: HTMLElement): void {
  useEffect(() => {
    function onWheel({ target }: WheelEvent): void {
      if (!(target instanceof Element)) return;
      target.closest('.nowheel')?.classList.toggle(KEEPS_WHEEL, isInScrollable(target, element));
    }
    // It has to know before the widget does.
    element.addEventListener('wheel', onWheel, { capture: true, passive: true });
    return () => element.removeEventListener('wheel', onWheel, { capture: true });
  }, [element]);
}

function isInScrollable(inner: Element, outermost: Element): boolean {
  for (let area: Element | null = inner; area && area !== outermost; area = area.parentElement) {
    const isCut = area.scrollHeight > area.clientHeight;
    if (isCut && ['auto', 'scroll'].includes(getComputedStyle(area).overflowY)) return true;
  }
  return false;
}
