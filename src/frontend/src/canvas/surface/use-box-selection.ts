import { useEffect } from 'react';

/** With Shift, a drag selects nodes wherever it begins, and marks none of the texts on its way. */
export function useBoxSelection(element: HTMLElement): void {
  useEffect(() => {
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };

    function begin({ shiftKey, target }: PointerEvent): void {
      if (!shiftKey || !(target instanceof Element)) return;
      const node = target.closest('.nokey');
      if (target.closest('input, textarea, [contenteditable]') || isMarkedIn(node)) return;
      element.dataset.selecting = '';
      getSelection()?.removeAllRanges();
      // By this mark the widget leaves the node alone, and looks for it only now.
      node?.classList.remove('nokey');
      setTimeout(() => node?.classList.add('nokey'));
    }

    function end(): void {
      delete element.dataset.selecting;
    }

    element.addEventListener('pointerdown', begin, options);
    window.addEventListener('pointerup', end, options);
    window.addEventListener('pointercancel', end, options);
    return () => listening.abort();
  }, [element]);
}

/** Whether the user extends what they have marked in the node. */
function isMarkedIn(node: Element | null): boolean {
  const selection = getSelection();
  return Boolean(selection && !selection.isCollapsed && node?.contains(selection.anchorNode));
}
