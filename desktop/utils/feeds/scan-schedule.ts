import { createAlarm } from '#base/clock/alarm.js';
import type { Clock } from '#base/clock/clock.js';
import { findMissedTime } from '#base/clock/missed-time.js';
import type { DebugLog } from '#base/debug-log.js';
import { localDay } from '#shared/values/local-day.js';

type ScanPlan = {
  isEnabled: boolean;
  findNext: (afterMs: number) => number;
  periodMs: number;
  lastScheduledScanAt: string | null;
  scheduleChangedAt?: string;
};

type ScheduleOptions = {
  /** As the log calls it. */
  name: string;
  clock: Clock;
  debugLog: DebugLog;
  readPlan(): Promise<ScanPlan>;
  noteScan(lastScheduledScanAt: string): Promise<unknown>;
  /** Newest first; the first one of a day is called like the day. */
  listDigests(nowMs: number): Promise<string[]>;
  readDigest(name: string): Promise<{ ranAt: string | null } | null>;
  /** Also tells how it went. */
  scan(): Promise<void>;
};

/** Scans at planned times, and only while the application runs: who has it closed then gets no digest that day. */
export function createScanSchedule(options: ScheduleOptions) {
  const { name, clock, debugLog, readPlan, noteScan, listDigests, readDigest, scan } = options;
  const alarm = createAlarm(clock);
  const startedMs = clock.now();
  let armings = 0;

  /** Follows the stored settings from now on. Never rejects. */
  async function arm(): Promise<void> {
    armings += 1;
    const arming = armings;
    alarm.cancel();
    try {
      const { isEnabled, findNext } = await readPlan();
      // A later arming has read newer settings.
      if (isEnabled && arming === armings) alarm.set(findNext, fire);
    } catch {
      debugLog(`[${name}] settings not read`);
    }
  }

  async function fire(): Promise<void> {
    try {
      const hasDigest = Boolean(await readDigest(localDay(clock.now())));
      await noteScan(new Date(clock.now()).toISOString()).catch(() => {
        // Only shown to the user; the digest matters more.
        debugLog(`[${name}] time of the scan not stored`);
      });
      if (!hasDigest) await scan();
    } catch {
      debugLog(`[${name}] scan failed`);
    }
    await arm();
  }

  /** When the scan was due last, if the application was closed then and there is no digest since. */
  async function findMissedScan(): Promise<string | null> {
    const { isEnabled, findNext, periodMs, lastScheduledScanAt, scheduleChangedAt } = await readPlan();
    if (!isEnabled) return null;
    const [newest] = await listDigests(clock.now());
    const digest = newest ? await readDigest(newest) : null;
    const settledAt = [lastScheduledScanAt, scheduleChangedAt, digest?.ranAt];
    return findMissedTime({ clock, startedMs, findNext, periodMs, settledAt });
  }

  function getNextScheduledAt(): string | null {
    const next = alarm.getNext();
    return next === null ? null : new Date(next).toISOString();
  }

  return { arm, findMissedScan, getNextScheduledAt };
}
