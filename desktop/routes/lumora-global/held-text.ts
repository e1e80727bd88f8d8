import type { TurnEvent } from '#shared/lumora/lumora-turn.js';

type HeldTextOptions = {
  write(event: TurnEvent): void;
  /** Judges all that was said so far, up to the end of a sentence. */
  isSound(text: string): boolean;
  /** Less than this is no answer yet. */
  minLength: number;
};

const SENTENCE_END = /[.!?…]["'”’)\]*_]*\s|[。！？\n]/g;

/**
 * Shows a reply sentence by sentence, each once it is known to be sound. From the first tool on everything is shown at
 * once: a reply that really acts needs no watching.
 */
export function createHeldText({ write, isSound, minLength }: HeldTextOptions) {
  let isHolding = true;
  let text = '';
  let shownLength = 0;
  let thinking = '';

  function show(event: TurnEvent): void {
    if (isHolding && event.type === 'thinking-delta') thinking += event.text;
    else if (isHolding && event.type === 'delta') {
      text += event.text;
      showSentences();
    } else {
      if (event.type === 'tool-start') release();
      write(event);
    }
  }

  function showSentences(): void {
    const end = findSentenceEnd();
    if (end <= shownLength || end < minLength) return;
    // What looks like a claim may turn out to stand in a quotation.
    if (isSound(text.slice(0, end))) showUpTo(end);
  }

  function findSentenceEnd(): number {
    const last = [...text.slice(shownLength).matchAll(SENTENCE_END)].at(-1);
    return last ? shownLength + last.index + last[0].length : 0;
  }

  function showUpTo(end: number): void {
    if (thinking) write({ type: 'thinking-delta', text: thinking });
    if (end > shownLength) write({ type: 'delta', text: text.slice(shownLength, end) });
    thinking = '';
    shownLength = end;
  }

  /** Shows the rest, and holds nothing from now on. */
  function release(): void {
    if (isHolding) showUpTo(text.length);
    isHolding = false;
  }

  /** What was not shown yet never will be. */
  function discard(): void {
    isHolding = false;
  }

  return { show, release, discard };
}
