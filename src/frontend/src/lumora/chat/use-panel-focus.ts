import { useLayoutEffect, useRef, useState } from 'react';
import { focusMessageField } from './conversation/draft.js';
import { letKeyCloseAgain, useLumoraPanel } from './panel-open.js';

/**
 * The keyboard goes to the message field of the panel that the user opens, and back when it closes. It has to be there before
 * the first key: a word of Japanese cannot be composed anywhere else.
 */
export function usePanelFocus() {
  const ref = useRef<HTMLDivElement>(null);
  // Read before anything in the panel takes the focus.
  const [opener] = useState(() => document.activeElement);
  useLayoutEffect(() => {
    const panel = ref.current;
    // The search in earlier conversations takes the keyboard by itself.
    if (useLumoraPanel.getState().isWanted && !panel?.contains(document.activeElement)) {
      focusMessageField();
      letKeyCloseAgain();
    }
    return () => {
      const isInPanel = panel?.contains(document.activeElement);
      if (isInPanel && opener instanceof HTMLElement) opener.focus();
    };
  }, [opener]);
  return ref;
}
