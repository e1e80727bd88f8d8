import { HOUR_MS } from '#shared/values/durations.js';
import { toPastTime } from '#shared/values/recorded-times.js';
import type { Clock } from './clock.js';

type Plan = {
  clock: Clock;
  /** When the application was opened: what was due after that has rung. */
  startedMs: number;
  /** Answers the first planned time after a moment. */
  findNext: (afterMs: number) => number;
  /** From one planned time to the next. */
  periodMs: number;
  /** When the work was last done, by the clock or by hand, and when the plan was changed. */
  settledAt: readonly (string | null | undefined)[];
};

/** The last planned time up to now. `periodMs` is that from one to the next in ordinary weeks. */
export function findLatestTime(findNext: Plan['findNext'], periodMs: number, nowMs: number): number {
  // Where clocks are changed, a day has up to an hour more or less.
  let latestMs = findNext(nowMs - periodMs - HOUR_MS);
  for (let nextMs = latestMs; nextMs <= nowMs; nextMs = findNext(nextMs)) latestMs = nextMs;
  return latestMs;
}

/** The last planned time, where the application was closed then and nothing has made up for it; else null. */
export function findMissedTime({ clock, startedMs, findNext, periodMs, settledAt }: Plan): string | null {
  const latestMs = findLatestTime(findNext, periodMs, clock.now());
  const isSettled = settledAt.some((time) => (toPastTime(time, clock) ?? -Infinity) >= latestMs);
  const isMissed = latestMs < startedMs && !isSettled;
  return isMissed ? new Date(latestMs).toISOString() : null;
}
