import { AsyncLocalStorage } from 'node:async_hooks';

/** Time and chance for code that tests must be able to steer without slowing real sockets and files down. */
export type Clock = {
  now(): number;
  /** Returns what cancels it. Never keeps the process alive. */
  after(delayMs: number, task: () => void): () => void;
  /** From 0 up to, but not including, 1. */
  random(): number;
};

/** Runs a task as if no request had led to it: what comes later works for the user, whoever has set it off. */
const asNobody = AsyncLocalStorage.snapshot();

export const systemClock: Clock = {
  now: Date.now,
  after(delayMs, task) {
    const timer = setTimeout(() => asNobody(task), delayMs);
    timer.unref();
    return () => clearTimeout(timer);
  },
  random: Math.random,
};

/** A clock that stands still until `advance` moves it, running what falls due on the way. */
export function createTestClock(startMs = Date.UTC(2026, 0, 1), random = () => 0.5) {
  let nowMs = startMs;
  const timers = new Set<{ dueMs: number; task: () => void }>();

  async function advance(byMs: number): Promise<void> {
    const endMs = nowMs + byMs;
    for (;;) {
      const next = [...timers].filter((timer) => timer.dueMs <= endMs).sort((a, b) => a.dueMs - b.dueMs)[0];
      if (!next) break;
      timers.delete(next);
      nowMs = next.dueMs;
      next.task();
      // Lets promise chains that the task started arm their own timers before the next one is chosen.
      await new Promise(setImmediate);
    }
    nowMs = endMs;
  }

  const clock: Clock = {
    now: () => nowMs,
    after(delayMs, task) {
      const timer = { dueMs: nowMs + delayMs, task };
      timers.add(timer);
      return () => timers.delete(timer);
    },
    random,
  };
  return { ...clock, advance };
}
