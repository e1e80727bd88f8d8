import { useLayoutEffect, useRef } from 'react';
import { useLumoraPanel } from './panel-open.js';

/**
 * The keyboard goes to the panel that the user opens, and back when it closes. It goes to the panel itself, not to its
 * text field, where the key that has opened it could not close it again.
 */
export function usePanelFocus() {
  const ref = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const panel = ref.current;
    const opener = document.activeElement;
    if (useLumoraPanel.getState().isWanted) panel?.focus();
    return () => {
      const isInPanel = panel?.contains(document.activeElement);
      if (isInPanel && opener instanceof HTMLElement) opener.focus();
    };
  }, []);
  return ref;
}
