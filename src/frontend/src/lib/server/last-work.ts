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

/** Asks before the page goes with what lies in it alone, as far as the window can ask. */
export function holdPageBack(isNeeded: () => boolean): void {
  window.addEventListener('beforeunload', (event) => {
    // The application's own window takes whatever holds back an unload for a click on its close button.
    if (isNeeded() && matchMedia('(display-mode: browser)').matches) event.preventDefault();
  });
}
