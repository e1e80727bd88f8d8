/** Runs the tasks of one key one after the other; tasks of different keys do not wait for each other. */
export function createWorkQueue() {
  const lastTasks = new Map<string, Promise<unknown>>();

  function run<T>(key: string, task: () => Promise<T>): Promise<T> {
    const previous = lastTasks.get(key) ?? Promise.resolve();
    const result = previous.then(task, task);
    // A failed task concerns its caller only; the next one runs all the same.
    const settled = result.then(ignore, ignore);
    lastTasks.set(key, settled);
    void settled.then(() => {
      if (lastTasks.get(key) === settled) lastTasks.delete(key);
    });
    return result;
  }

  /** Resolves once everything that is queued now, under any key, has ended. */
  async function drain(): Promise<void> {
    await Promise.all(lastTasks.values());
  }

  return { run, drain };
}

/**
 * The queue of every file that the application writes, keyed by path. All writers of a file share it, also those
 * of different features, because a read-change-write of one would otherwise undo the other's.
 */
export const fileQueue = createWorkQueue();

function ignore() {}
