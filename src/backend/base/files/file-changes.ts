type Listener = (path: string) => void;

const listeners = new Set<Listener>();

/** Hears of each file and folder that this thread has written, renamed or removed, whichever feature it belongs to. */
export function onFileChange(listener: Listener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** All that goes through `base/files` is noted there. Call it after writing a new file of the user's by other means. */
export function noteFileChange(path: string): void {
  for (const listener of listeners) listener(path);
}
