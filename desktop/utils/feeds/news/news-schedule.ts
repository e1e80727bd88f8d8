/*
 * Connects the news settings, the stored digests and the scan to the shared scan schedule, and
 * announces how a scheduled scan has ended. The schedule gets callbacks instead of values, so
 * settings and digests are looked up when it asks for them. The moment of the last scheduled scan
 * goes back into the same settings that the plan is read from.
 */
import { findNextTimeOfDay } from '#base/clock/alarm.js';
import type { Clock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import type { NewsScanResult } from '#shared/news/news.js';
import { countOf } from '#shared/texts/count-of.js';
import { DAY_MS } from '#shared/values/durations.js';
import type { NotificationInput, NotificationStore } from '../../jobs/notifications/notification-store.js';
import { createScanSchedule } from '../scan-schedule.js';
import { listDigestFiles, readDigest } from './digest-store.js';
import { readNewsSettings, updateNewsSettings } from './news-settings.js';

type ScheduleServices = {
  resolvedPaths: { memoryPath: string };
  notificationStore: Pick<NotificationStore, 'addNotification'>;
  debugLog: DebugLog;
  clock: Clock;
  runScan(): Promise<NewsScanResult>;
};

/** The daily scan, which ends with a notice. */
export function createNewsSchedule({
  resolvedPaths,
  notificationStore,
  debugLog,
  clock,
  runScan,
}: ScheduleServices) {
  const { arm, findMissedScan, getNextScheduledAt } = createScanSchedule({
    name: 'news-schedule',
    clock,
    debugLog,
    async readPlan() {
      const { dailyScanEnabled, dailyScanHour, dailyScanMinute, ...times } =
        await readNewsSettings(resolvedPaths);
      return {
        ...times,
        isEnabled: dailyScanEnabled,
        // Hour and minute belong to the plan just read; a change of the settings shows only in a
        // plan that is read afterwards.
        findNext: (afterMs) => findNextTimeOfDay(dailyScanHour, dailyScanMinute, afterMs),
        periodMs: DAY_MS,
      };
    },
    noteScan: (lastScheduledScanAt) => updateNewsSettings(resolvedPaths, { lastScheduledScanAt }),
    listDigests: (nowMs) => listDigestFiles(resolvedPaths, nowMs),
    readDigest: (date) => readDigest(resolvedPaths, date),
    async scan() {
      // A scan that ends without a digest still returns a result and gets its notice. If `runScan`
      // rejects, no notice is added and the rejection goes on to the schedule.
      notificationStore.addNotification(describeScan(await runScan()));
    },
  });
  return { armNewsSchedule: arm, findMissedScan, getNextScheduledAt };
}

function describeScan(result: NewsScanResult): NotificationInput {
  if (!result.success) {
    const { reason, note } = result;
    return {
      type: 'news-scan-failed',
      title: "News scan didn't produce a digest",
      message: note,
      targetView: 'news',
      meta: { reason },
    };
  }
  // This is the joined digest of the day, not the last scan alone: 4 stories in the morning and 3
  // more later are announced as 7.
  const { date, stories } = result.digest;
  return {
    type: 'news-scan-complete',
    title: 'New News digest ready',
    message: `${countOf(stories.length, 'story', 'stories')} curated for ${date}`,
    targetView: 'news',
    meta: { digestDate: date, storyCount: stories.length },
  };
}
