export type SaveSequencer = ReturnType<typeof createSaveSequencer>;

/** Runs one task after the other, also when one fails, so that nothing overtakes a save on its way to the server. */
export function createSaveSequencer() {
  let last: Promise<unknown> = Promise.resolve();
  let lastNumber = 0;

  /** Resolves or rejects as the task does. */
  function run<T>(task: (number: number) => Promise<T>): Promise<T> {
    const number = ++lastNumber;
    const start = () => task(number);
    const result = last.then(start, start);
    last = result.catch(() => {});
    return result;
  }

  return {
    run,
    /** Whether nothing was handed in after the task with this number. */
    isCurrent: (number: number) => number === lastNumber,
    latest: () => lastNumber,
  };
}
