import { createAlarm, findNextTimeOfDay } from '#base/clock/alarm.js';
import { type Clock, DAY_MS } from '#base/clock/clock.js';
import { findMissedTime } from '#base/clock/missed-time.js';
import type { DebugLog } from '#base/debug-log.js';
import type { NewsScanResult } from '#shared/news/news.js';
import { localDay } from '#shared/values/local-day.js';
import type { NotificationInput, NotificationStore } from '../../jobs/notifications/notification-store.js';
import { listDigestFiles, readDigest } from './digest-store.js';
import { readNewsSettings, updateNewsSettings } from './news-settings.js';

type ScheduleServices = {
  resolvedPaths: { memoryPath: string };
  notificationStore: Pick<NotificationStore, 'addNotification'>;
  debugLog: DebugLog;
  clock: Clock;
  runScan(): Promise<NewsScanResult>;
};

/** The daily scan. It runs only while the application does: who has it closed at that time gets no digest that day. */
export function createNewsSchedule({
  resolvedPaths,
  notificationStore,
  debugLog,
  clock,
  runScan,
}: ScheduleServices) {
  const alarm = createAlarm(clock);
  const startedMs = clock.now();
  let armings = 0;

  /** Follows the stored settings from now on. Never rejects. */
  async function armNewsSchedule(): Promise<void> {
    armings += 1;
    const arming = armings;
    alarm.cancel();
    try {
      const { dailyScanEnabled, dailyScanHour, dailyScanMinute } = await readNewsSettings(resolvedPaths);
      // A later arming has read newer settings.
      if (!dailyScanEnabled || arming !== armings) return;
      alarm.set((afterMs) => findNextTimeOfDay(dailyScanHour, dailyScanMinute, afterMs), fire);
    } catch {
      debugLog('[news-schedule] settings not read');
    }
  }

  async function fire(): Promise<void> {
    try {
      const hasDigest = Boolean(await readDigest(resolvedPaths, localDay(clock.now())));
      await noteFiring();
      if (!hasDigest) notificationStore.addNotification(describeScan(await runScan()));
    } catch {
      debugLog('[news-schedule] scan failed');
    }
    await armNewsSchedule();
  }

  async function noteFiring(): Promise<void> {
    const lastScheduledScanAt = new Date(clock.now()).toISOString();
    await updateNewsSettings(resolvedPaths, { lastScheduledScanAt }).catch(() => {
      // Only shown to the user; the news matter more.
      debugLog('[news-schedule] time of the scan not stored');
    });
  }

  /** When the scan was due last, if the application was closed then and there are no news since. */
  async function findMissedScan(): Promise<string | null> {
    const settings = await readNewsSettings(resolvedPaths);
    if (!settings.dailyScanEnabled) return null;
    const [newest] = await listDigestFiles(resolvedPaths, clock.now());
    const digest = newest ? await readDigest(resolvedPaths, newest) : null;
    return findMissedTime({
      clock,
      startedMs,
      findNext: (afterMs) => findNextTimeOfDay(settings.dailyScanHour, settings.dailyScanMinute, afterMs),
      periodMs: DAY_MS,
      settledAt: [settings.lastScheduledScanAt, settings.scheduleChangedAt, digest?.ranAt],
    });
  }

  function getNextScheduledAt(): string | null {
    const next = alarm.getNext();
    return next === null ? null : new Date(next).toISOString();
  }

  return { armNewsSchedule, findMissedScan, getNextScheduledAt };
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
  const { date, stories } = result.digest;
  return {
    type: 'news-scan-complete',
    title: 'New News digest ready',
    message: `${stories.length} ${stories.length === 1 ? 'story' : 'stories'} curated for ${date}`,
    targetView: 'news',
    meta: { digestDate: date, storyCount: stories.length },
  };
}
