import { type RefObject, useEffect } from 'react';
import { focusPart } from './list/focus-list.js';

/** Meanwhile others may give the focus on by themselves, such as a dialog that closes. */
const PATIENCE_MS = 50;

/**
 * When what has the focus vanishes, as a row does with its "Mark done", browsers go back to the top of the page. Here the
 * focus goes to what is next to it, so that the user goes on from there.
 */
export function useHeldFocus(frame: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const around = frame.current;
    if (!around) return;
    let holder: Element | null = null;
    const note = ({ target }: FocusEvent) => {
      holder = target as Element;
    };
    const observer = new MutationObserver((changes) => {
      if (!holder || holder.isConnected || document.activeElement !== document.body) return;
      const gone = holder;
      holder = null;
      const change = changes.find(({ removedNodes }) =>
        [...removedNodes].some((node) => node.contains(gone)),
      );
      if (change) setTimeout(() => focusNextTo(change), PATIENCE_MS);
    });
    around.addEventListener('focusin', note);
    observer.observe(around, { childList: true, subtree: true });
    return () => {
      around.removeEventListener('focusin', note);
      observer.disconnect();
    };
  }, [frame]);
}

function focusNextTo({ nextSibling, previousSibling, target }: MutationRecord): void {
  if (document.activeElement !== document.body) return;
  const next = [nextSibling, previousSibling, target].find(
    (node): node is HTMLElement => node instanceof HTMLElement && node.isConnected,
  );
  focusPart(next);
}
