/*
 * Turns the stored trend settings into a recurring scan. The general schedule asks for a plan,
 * which is read from the settings file, and finds its next time through `computeNextScanTime`; the
 * other callbacks let it note a scan, look up digests and run one. No settings are held here
 * between calls, so a change in the file counts from the next reading of the plan.
 */
import type { Clock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import type { TrendScanResult, TwitterTrendSettings } from '#shared/news/twitter-trends.js';
import { DAY_MS } from '#shared/values/durations.js';
import { createScanSchedule } from '../scan-schedule.js';
import { listDigestFiles, readDigest } from './digest-store.js';
import { readTwitterSettings, updateTwitterSettings } from './trend-settings.js';

type ScheduleServices = {
  resolvedPaths: { memoryPath: string };
  debugLog: DebugLog;
  clock: Clock;
  runScan(): Promise<TrendScanResult>;
};

/** The weekly or daily scan. */
export function createTrendSchedule({ resolvedPaths, debugLog, clock, runScan }: ScheduleServices) {
  const name = 'twitter-trends-schedule';
  const { arm, findMissedScan, getNextScheduledAt } = createScanSchedule({
    name,
    clock,
    debugLog,
    async readPlan() {
      const settings = await readTwitterSettings(resolvedPaths);
      return {
        ...settings,
        isEnabled: settings.scheduleEnabled,
        // Bound to the settings of this one reading, so that the day, hour and cadence of a plan
        // belong together.
        findNext: (afterMs) => computeNextScanTime(settings, afterMs),
        periodMs: settings.scheduleCadence === 'weekly' ? 7 * DAY_MS : DAY_MS,
      };
    },
    noteScan: (lastScheduledScanAt) => updateTwitterSettings(resolvedPaths, { lastScheduledScanAt }),
    listDigests: (nowMs) => listDigestFiles(resolvedPaths, nowMs),
    readDigest: (identifier) => readDigest(resolvedPaths, identifier),
    async scan() {
      const result = await runScan();
      debugLog(`[${name}] ${result.success ? 'new digest' : result.reason}`);
    },
  });
  return { armTwitterTrendsSchedule: arm, findMissedScan, getNextScheduledAt };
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
  // Days until the wanted weekday, from 0 to 6; the added 7 keeps the remainder from going
  // negative. From Wednesday (3) to Monday (1) it is (1 - 3 + 7) % 7 = 5.
  const days = isWeekly ? (scheduleDayOfWeek - after.getDay() + 7) % 7 : 0;
  // A time equal to `afterMs` counts as past, so the result is strictly later. The step is made in
  // calendar days, not in multiples of 24 hours, which keeps the hour when the clocks change.
  return onDay(days) > afterMs ? onDay(days) : onDay(days + (isWeekly ? 7 : 1));
}
