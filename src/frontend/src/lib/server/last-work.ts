declare global {
  interface WindowEventMap {
    /**
     * Raised before the application closes the window. It waits for all that is handed to `waitFor`, but only for a
     * moment.
     */
    'kestrelbay:closing': CustomEvent<{ waitFor(work: unknown): void }>;
  }
}

/**
 * Runs `finish` before the window closes, and when the page goes without having been told, as in a browser. Returns a
 * function that ends this.
 */
export function beforePageEnds(finish: () => unknown): () => void {
  const finishInTime = ({ detail }: WindowEventMap['kestrelbay:closing']) => detail.waitFor(finish());
  window.addEventListener('kestrelbay:closing', finishInTime);
  window.addEventListener('pagehide', finish);
  return () => {
    window.removeEventListener('kestrelbay:closing', finishInTime);
    window.removeEventListener('pagehide', finish);
  };
}

/**
 * Has a browser ask before it closes a page with something that is kept nowhere else. The application's own window
 * cannot ask.
 */
export function holdPageBack(isNeeded: () => boolean): void {
  window.addEventListener('beforeunload', (event) => {
    // The application's own window takes whatever holds back an unload for a click on its close button.
    if (isNeeded() && matchMedia('(display-mode: browser)').matches) event.preventDefault();
  });
}
