import { useEffect, useEffectEvent } from 'react';

/** What takes keys for itself: its own Ctrl+Z gives back letters. */
const TEXT_FIELDS =
  'textarea, select, [contenteditable]:not([contenteditable="false"]), input:not([type="checkbox"], [type="radio"], [type="range"], [type="button"])';

/** While something can be taken back, Ctrl+Z does it, wherever the focus is, but in a text. */
export function useUndoKey(undo: (() => void) | null): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, shiftKey, altKey, defaultPrevented } = event;
    // The canvas takes back more than what messages tell of, and has then taken the key.
    if (defaultPrevented || key.toLowerCase() !== 'z' || !(ctrlKey || metaKey) || shiftKey || altKey) return;
    if (document.activeElement?.closest(TEXT_FIELDS)) return;
    event.preventDefault();
    undo?.();
  });
  const isOffered = undo !== null;
  useEffect(() => {
    if (!isOffered) return;
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, [isOffered]);
}
