import { type KeyboardEvent, useRef } from 'react';

/** For a text that turns into a field where it stands: left by a key, the field gives the keyboard back to the text. */
export function useGivenBackFocus() {
  const isLeftByKey = useRef(false);
  return {
    /** Called at the key that ends the writing. Who presses something else instead goes on from there. */
    leaveByKey(event: KeyboardEvent): void {
      // Enter would press the text at once, as a button.
      event.preventDefault();
      isLeftByKey.current = true;
    },
    /** The `ref` of the text. */
    takeBack(text: HTMLElement | null): void {
      if (!text || !isLeftByKey.current) return;
      isLeftByKey.current = false;
      text.focus({ preventScroll: true });
    },
  };
}
