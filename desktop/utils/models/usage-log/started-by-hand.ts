import { AsyncLocalStorage } from 'node:async_hooks';

const current = new AsyncLocalStorage<boolean>();

/**
 * Runs a task whose features mostly work by themselves, such as a job of the night. Where the user has started it this
 * time, the usage log tells so of every call that the task makes, however deep.
 */
export function runStartedBy<Result>(starter: 'user' | 'program', task: () => Result): Result {
  return current.run(starter === 'user', task);
}

export function isStartedByHand(): boolean {
  return current.getStore() ?? false;
}
