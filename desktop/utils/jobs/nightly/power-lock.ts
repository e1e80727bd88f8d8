import type { Clock } from '#base/clock/clock.js';

/** Longer than most nights' work takes. It ends by itself, so that a job that hangs cannot keep a laptop awake. */
const POSTFIRE_LOCK_HOLD_MS = 30 * 60_000;

/** Keeps the computer awake for a while after the nightly work has begun. */
export function createPowerLock({ preventSleep, clock }: { preventSleep: () => () => void; clock: Clock }) {
  let allowSleep: (() => void) | undefined;
  let cancelRelease = () => {};

  function acquireNightlyPowerLock(): void {
    allowSleep ??= preventSleep();
    cancelRelease();
    cancelRelease = clock.after(POSTFIRE_LOCK_HOLD_MS, releaseNightlyPowerLock);
  }

  function releaseNightlyPowerLock(): void {
    cancelRelease();
    allowSleep?.();
    allowSleep = undefined;
  }

  return { acquireNightlyPowerLock, releaseNightlyPowerLock };
}
