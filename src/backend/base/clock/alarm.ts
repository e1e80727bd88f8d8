import type { Clock } from './clock.js';

const LOOK_INTERVAL_MS = 60_000;
/** Until a computer that has slept has its network and its drives back. */
const WAKING_MS = 30_000;

/**
 * Rings once, at a time of day where the user is. It looks at the clock each minute: a computer that has slept rings soon
 * after it wakes, and one whose clock or time zone was changed rings by the new one. What was missed before `set` stays missed.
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
    let awakeAt = lookedAt;
    const look = () => {
      noticeTimeZone();
      const now = clock.now();
      const hasSlept = now - awakeAt > 2 * LOOK_INTERVAL_MS;
      awakeAt = now;
      ringsAt = findNext(Math.min(lookedAt, now));
      const isDue = ringsAt <= now;
      if (isDue && !hasSlept) {
        ringsAt = null;
        ring();
        return;
      }
      if (!isDue) lookedAt = now;
      cancelLook = clock.after(isDue ? WAKING_MS : Math.min(ringsAt - now, LOOK_INTERVAL_MS), look);
    };
    look();
  }

  return { set, cancel, getNext: () => ringsAt };
}

/** Node.js keeps the time zone of the start until the variable is touched. One that the user has set stays. */
export function noticeTimeZone(): void {
  if (process.env.TZ === undefined) delete process.env.TZ;
}

/** Whether or not an alarm is set: days and hours are told by the clock of the place where the user is. */
export function followTimeZone(): void {
  setInterval(noticeTimeZone, LOOK_INTERVAL_MS).unref();
}

/** The next time that a clock on the wall shows this, also across a change to summer time. */
export function findNextTimeOfDay(hour: number, minute: number, afterMs: number): number {
  const after = new Date(afterMs);
  const onDay = (days: number) =>
    new Date(after.getFullYear(), after.getMonth(), after.getDate() + days, hour, minute).getTime();
  return onDay(0) > afterMs ? onDay(0) : onDay(1);
}
