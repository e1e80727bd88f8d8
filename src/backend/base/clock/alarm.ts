import type { Clock } from './clock.js';

const LOOK_INTERVAL_MS = 60_000;

/**
 * Rings once, at a time of day where the user is. It looks at the clock each minute: a computer that has slept rings when
 * it wakes, and one whose clock or time zone was changed rings by the new one. What was missed before `set` stays missed.
 */
export function createAlarm(clock: Clock) {
  let cancelLook = () => {};
  let ringsAt: number | null = null;

  function cancel(): void {
    cancelLook();
    ringsAt = null;
  }

  /** In place of what was set before. `findNext` answers the first planned time after a moment. */
  function set(findNext: (afterMs: number) => number, ring: () => void): void {
    cancel();
    let lookedAt = clock.now();
    const look = () => {
      noticeTimeZone();
      const now = clock.now();
      ringsAt = findNext(Math.min(lookedAt, now));
      if (ringsAt <= now) {
        ringsAt = null;
        ring();
        return;
      }
      lookedAt = now;
      cancelLook = clock.after(Math.min(ringsAt - now, LOOK_INTERVAL_MS), look);
    };
    look();
  }

  return { set, cancel, getNext: () => ringsAt };
}

/** Node.js keeps the time zone of the start until the variable is touched. One that the user has set stays. */
export function noticeTimeZone(): void {
  if (process.env.TZ === undefined) delete process.env.TZ;
}

/** The next time that a clock on the wall shows this, also across a change to summer time. */
export function findNextTimeOfDay(hour: number, minute: number, afterMs: number): number {
  const after = new Date(afterMs);
  const onDay = (days: number) =>
    new Date(after.getFullYear(), after.getMonth(), after.getDate() + days, hour, minute).getTime();
  return onDay(0) > afterMs ? onDay(0) : onDay(1);
}
