/** Who asks during a run waits for the next one, since the present one may have passed what was just written. */
export function createSharedRun<T>(run: () => Promise<T>): () => Promise<T> {
  let present: Promise<unknown> = Promise.resolve();
  let next: Promise<T> | undefined;
  return () => {
    next ??= present.then(start, start);
    return next;
  };

  function start() {
    next = undefined;
    const started = run();
    present = started;
    return started;
  }
}
