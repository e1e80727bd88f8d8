import { EventEmitter, once } from 'node:events';

/** A tool of one answer may itself be what needs the other model: waiting for that answer would then never end. */
const TOOL_PATIENCE_MS = 30_000;

export type ModelUser = {
  /** Fires when the user takes the model away. */
  signal: AbortSignal;
  /** While a tool runs, the model rests. */
  runTool<T>(task: () => Promise<T>): Promise<T>;
  leave(): void;
};

/** Who is working with the loaded model. It must not be freed under them. */
export function createModelUsers() {
  const users = new Set<{ runningTools: number; abort: AbortController }>();
  const changes = new EventEmitter().setMaxListeners(0);
  const announce = () => changes.emit('change');

  function enter(): ModelUser {
    const user = { runningTools: 0, abort: new AbortController() };
    users.add(user);
    return {
      signal: user.abort.signal,
      async runTool(task) {
        user.runningTools += 1;
        announce();
        try {
          return await task();
        } finally {
          user.runningTools -= 1;
          announce();
        }
      },
      leave() {
        users.delete(user);
        announce();
      },
    };
  }

  /** Calls `then` in the very moment in which nobody works with the model. */
  async function whenFree<T>(then: () => T): Promise<T> {
    while (users.size > 0) {
      const isResting = [...users].every(({ runningTools }) => runningTools > 0);
      // Whoever was interrupted finds out after the tool, and is not waited for.
      if (isResting && [...users].every(({ abort }) => abort.signal.aborted)) break;
      const signal = isResting ? AbortSignal.timeout(TOOL_PATIENCE_MS) : undefined;
      await once(changes, 'change', { signal }).catch(() => {
        throw new Error('The local model is in the middle of an answer. Try again when it has ended.');
      });
    }
    return then();
  }

  function interrupt(): void {
    for (const { abort } of users) abort.abort(new Error('The model was unloaded while it was answering.'));
    announce();
  }

  return { enter, whenFree, interrupt };
}
