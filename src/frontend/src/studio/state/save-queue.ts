export type SaveQueue = ReturnType<typeof createSaveQueue>;

/** Runs one task after the other, also when one fails. */
export function createSaveQueue() {
  let last: Promise<unknown> = Promise.resolve();

  function run<T>(task: () => Promise<T>): Promise<T> {
    const result = last.then(task, task);
    last = result.catch(() => {});
    return result;
  }

  return { run };
}
