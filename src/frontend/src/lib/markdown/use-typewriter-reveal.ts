import { useEffect, useState } from 'react';
import { cutText } from '#shared/texts/cut-text.js';

/** With every other picture: in a large graph, several answers may be written at once. */
const STEPS_PER_SECOND = 30;
/** However much comes at once, in this many steps most of it is shown. */
const STEPS_TO_CATCH_UP = 6;

/**
 * The part of a growing text that has been typed out so far, which is never more than a moment behind. What is there
 * when the text is first shown is no news, and is not typed; nor is a text that turns out otherwise.
 */
export function useTypewriterReveal(text: string, enabled: boolean, charsPerSecond = 300): string {
  const [shown, setShown] = useState(text);
  const revealed = enabled && text.startsWith(shown) ? shown : text;

  useEffect(() => {
    if (revealed === text) {
      setShown(text);
      return;
    }
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(showMore);
    });
    function showMore(): void {
      const waiting = text.length - revealed.length;
      const step = Math.max(charsPerSecond / STEPS_PER_SECOND, waiting / STEPS_TO_CATCH_UP);
      setShown(cutText(text, revealed.length + Math.ceil(step)));
    }
    return () => cancelAnimationFrame(frame);
  }, [text, revealed, charsPerSecond]);

  return revealed;
}
