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
  const timers = new Set<ReturnType<typeof setTimeout>>();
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
    if (timers.size === 0) waitingSinceMs = performance.now();
    runOrWait(change);
  }

  function runOrWait(change: () => void): void {
    const waitMs = lastLetterMs + PAUSE_MS - performance.now();
    if (waitMs <= 0) change();
    else if (performance.now() - waitingSinceMs < PATIENCE_MS) {
      const timer = setTimeout(() => {
        timers.delete(timer);
        runOrWait(change);
      }, waitMs);
      timers.add(timer);
    }
  }

  function stop(): void {
    timers.forEach(clearTimeout);
    window.removeEventListener('input', noteLetter, true);
    window.removeEventListener('keydown', noteEnd, true);
  }

  return { run, stop };
}
