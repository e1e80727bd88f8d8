import { AsyncLocalStorage } from 'node:async_hooks';

export type TellProgress = (text: string) => void;

const current = new AsyncLocalStorage<TellProgress>();

/** Runs a tool while somebody looks on. */
export function showingProgress<Result>(show: TellProgress, task: () => Result): Result {
  return current.run(show, task);
}

/** Takes what the user is to read of the running tool until its result is there, such as how far it is. */
export function findProgressTeller(): TellProgress {
  return current.getStore() ?? (() => {});
}
