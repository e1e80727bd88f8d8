import { createAlarm } from '#base/clock/alarm.js';
import { type Clock, DAY_MS } from '#base/clock/clock.js';
import { findMissedTime } from '#base/clock/missed-time.js';
import type { DebugLog } from '#base/debug-log.js';
import type { TrendScanResult, TwitterTrendSettings } from '#shared/news/twitter-trends.js';
import { localDay } from '#shared/values/local-day.js';
import { listDigestFiles, readDigest } from './digest-store.js';
import { readTwitterSettings, updateTwitterSettings } from './trend-settings.js';

type ScheduleServices = {
  resolvedPaths: { memoryPath: string };
  debugLog: DebugLog;
  clock: Clock;
  runScan(): Promise<TrendScanResult>;
};

/** The weekly or daily scan. It runs only while the application does: one that was missed is not made up for. */
export function createTrendSchedule({ resolvedPaths, debugLog, clock, runScan }: ScheduleServices) {
  const alarm = createAlarm(clock);
  const startedMs = clock.now();
  let armings = 0;

  /** Follows the stored settings from now on. Never rejects. */
  async function armTwitterTrendsSchedule(): Promise<void> {
    armings += 1;
    const arming = armings;
    alarm.cancel();
    try {
      const settings = await readTwitterSettings(resolvedPaths);
      // A later arming has read newer settings.
      if (!settings.scheduleEnabled || arming !== armings) return;
      alarm.set((afterMs) => computeNextScanTime(settings, afterMs), fire);
    } catch {
      debugLog('[twitter-trends-schedule] settings not read');
    }
  }

  async function fire(): Promise<void> {
    try {
      const hasDigest = Boolean(await readDigest(resolvedPaths, localDay(clock.now())));
      await noteFiring();
      if (hasDigest) {
        debugLog('[twitter-trends-schedule] the day has its digest already');
      } else {
        const result = await runScan();
        debugLog(`[twitter-trends-schedule] ${result.success ? 'new digest' : result.reason}`);
      }
    } catch {
      debugLog('[twitter-trends-schedule] scan failed');
    }
    await armTwitterTrendsSchedule();
  }

  async function noteFiring(): Promise<void> {
    const lastScheduledScanAt = new Date(clock.now()).toISOString();
    await updateTwitterSettings(resolvedPaths, { lastScheduledScanAt }).catch(() => {
      // Only shown to the user; the trends matter more.
      debugLog('[twitter-trends-schedule] time of the scan not stored');
    });
  }

  /** When the scan was due last, if the application was closed then and there are no trends since. */
  async function findMissedScan(): Promise<string | null> {
    const settings = await readTwitterSettings(resolvedPaths);
    if (!settings.scheduleEnabled) return null;
    const [newest] = await listDigestFiles(resolvedPaths, clock.now());
    const digest = newest ? await readDigest(resolvedPaths, newest) : null;
    return findMissedTime({
      clock,
      startedMs,
      findNext: (afterMs) => computeNextScanTime(settings, afterMs),
      periodMs: settings.scheduleCadence === 'weekly' ? 7 * DAY_MS : DAY_MS,
      settledAt: [settings.lastScheduledScanAt, settings.scheduleChangedAt, digest?.ranAt],
    });
  }

  function getNextScheduledAt(): string | null {
    const next = alarm.getNext();
    return next === null ? null : new Date(next).toISOString();
  }

  return { armTwitterTrendsSchedule, findMissedScan, getNextScheduledAt };
}

type PlannedTime = Pick<
  TwitterTrendSettings,
  'scheduleCadence' | 'scheduleDayOfWeek' | 'scheduleHour' | 'scheduleMinute'
>;

/** In the user's own time, whatever the clocks do in spring and autumn. */
export function computeNextScanTime(
  { scheduleCadence, scheduleDayOfWeek, scheduleHour, scheduleMinute }: PlannedTime,
  afterMs: number,
): number {
  const after = new Date(afterMs);
  const onDay = (days: number) =>
    new Date(
      after.getFullYear(),
      after.getMonth(),
      after.getDate() + days,
      scheduleHour,
      scheduleMinute,
    ).getTime();
  const isWeekly = scheduleCadence === 'weekly';
  const days = isWeekly ? (scheduleDayOfWeek - after.getDay() + 7) % 7 : 0;
  return onDay(days) > afterMs ? onDay(days) : onDay(days + (isWeekly ? 7 : 1));
}
