/** So long after their last letter, nobody is in the middle of a sentence. */
const PAUSE_MS = 1000;
/** Whoever has asked for the change has given up by then, and would surprise the user with it. */
const PATIENCE_MS = 4000;

/**
 * Holds changes of the screen back while the user is writing: the rest of their sentence would go into whatever text opens, such
 * as a message to another model. `stop` drops what still waits.
 */
export function createAfterWriting() {
  let lastLetterMs = Number.NEGATIVE_INFINITY;
  let waitingSinceMs = 0;
  /** In the order in which they came: of two screens, the one that was asked for last stays. */
  let waiting: (() => void)[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  const noteLetter = () => {
    lastLetterMs = performance.now();
  };
  const noteEnd = ({ key }: KeyboardEvent) => {
    if (key === 'Enter') lastLetterMs = Number.NEGATIVE_INFINITY;
  };
  window.addEventListener('input', noteLetter, true);
  window.addEventListener('keydown', noteEnd, true);

  /** Who gets no answer asks again: all that waits is given up together. */
  function run(change: () => void): void {
    if (waiting.length === 0) waitingSinceMs = performance.now();
    waiting.push(change);
    settle();
  }

  function settle(): void {
    clearTimeout(timer);
    const waitMs = lastLetterMs + PAUSE_MS - performance.now();
    if (waitMs > 0 && performance.now() - waitingSinceMs < PATIENCE_MS) {
      timer = setTimeout(settle, waitMs);
      return;
    }
    const changes = waiting;
    waiting = [];
    if (waitMs <= 0) for (const change of changes) change();
  }

  function stop(): void {
    clearTimeout(timer);
    window.removeEventListener('input', noteLetter, true);
    window.removeEventListener('keydown', noteEnd, true);
  }

  return { run, stop };
}
