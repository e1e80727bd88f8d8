declare global {
  interface WindowEventMap {
    /** The application closes the window once everything that it is told of here has ended, or a moment later. */
    'kestrelbay:closing': CustomEvent<{ waitFor(work: unknown): void }>;
  }
}

/** Runs `finish` before the window closes, and when the page goes without a word. Returns how to stop that. */
export function beforePageEnds(finish: () => unknown): () => void {
  const finishInTime = ({ detail }: WindowEventMap['kestrelbay:closing']) => detail.waitFor(finish());
  window.addEventListener('kestrelbay:closing', finishInTime);
  window.addEventListener('pagehide', finish);
  return () => {
    window.removeEventListener('kestrelbay:closing', finishInTime);
    window.removeEventListener('pagehide', finish);
  };
}
