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
  const timers = new Set<ReturnType<typeof setTimeout>>();
  const noteLetter = () => {
    lastLetterMs = performance.now();
  };
  const noteEnd = ({ key }: KeyboardEvent) => {
    if (key === 'Enter') lastLetterMs = Number.NEGATIVE_INFINITY;
  };
  window.addEventListener('input', noteLetter, true);
  window.addEventListener('keydown', noteEnd, true);

  function run(change: () => void, askedMs = performance.now()): void {
    const waitMs = lastLetterMs + PAUSE_MS - performance.now();
    if (waitMs <= 0) change();
    else if (performance.now() - askedMs < PATIENCE_MS) {
      const timer = setTimeout(() => {
        timers.delete(timer);
        run(change, askedMs);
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
