import { AsyncLocalStorage } from 'node:async_hooks';

/** Counts, so that it tells of any two events which came first. */
let lastMoment = 0;
const begunAt = new AsyncLocalStorage<number>();
const deletedAt = new Map<string, number>();

/** Runs what somebody has asked for just now: it may write where something was deleted before. */
export function beginWork<Result>(task: () => Result): Result {
  return begunAt.getStore() === undefined ? begunAt.run(++lastMoment, task) : task();
}

/** From now on, nothing of this name comes back by work that has begun before, such as an answer that is still written. */
export function refuseLateWriters(name: string): void {
  deletedAt.set(name, ++lastMoment);
}

export function wasDeleted(name: string): boolean {
  return deletedAt.has(name);
}

/** For those who give back what was deleted. */
export function admitLateWriters(name: string): void {
  deletedAt.delete(name);
}

/**
 * To be asked right before something is written under this name. Work that nobody has asked for, such as a job of the night,
 * may have begun at any time, and comes too late for all that was deleted.
 */
export function isTooLate(name: string): boolean {
  return (deletedAt.get(name) ?? 0) > (begunAt.getStore() ?? 0);
}
