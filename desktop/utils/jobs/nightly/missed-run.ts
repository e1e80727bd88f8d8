import { findNextTimeOfDay } from '#base/clock/alarm.js';
import type { Clock } from '#base/clock/clock.js';
import { findLatestTime } from '#base/clock/missed-time.js';
import type { DebugLog } from '#base/debug-log.js';
import { DAY_MS } from '#shared/values/durations.js';
import { toPastTime } from '#shared/values/recorded-times.js';
import type { Settings } from '../../../settings/settings.js';
import type { NotificationStore } from '../notifications/notification-store.js';
import { readCloudConsent } from './cloud-consent.js';
import { readNightlySettings } from './nightly-settings.js';

type MissedRunServices = {
  settingsManager: Pick<Settings, 'getSettings' | 'changeSettings'>;
  notificationStore: Pick<NotificationStore, 'addNotification'>;
  debugLog: DebugLog;
  clock: Clock;
};

/**
 * To be asked once after the start: tells the user that the application was closed when the nightly work was due, unless
 * this start makes up for it or the user has not allowed the work. Where no night has ever begun, none is missed.
 */
export async function checkAndNotifyMissedSchedule(
  services: MissedRunServices,
  { startedMs, isCaughtUp }: { startedMs: number; isCaughtUp: boolean },
): Promise<void> {
  const { settingsManager, notificationStore, debugLog, clock } = services;
  try {
    const settings = settingsManager.getSettings();
    const { enabled, hour, minute } = readNightlySettings(settings);
    const { lastNightlyFireAt, lastNightlyMissedNotifiedAt } = settings;
    if (!enabled || !lastNightlyFireAt) return;
    const findNext = (afterMs: number) => findNextTimeOfDay(hour, minute, afterMs);
    const latestMs = findLatestTime(findNext, DAY_MS, clock.now());
    const isKnown = [lastNightlyFireAt, lastNightlyMissedNotifiedAt].some(
      (time) => (toPastTime(time, clock) ?? 0) >= latestMs,
    );
    if (latestMs >= startedMs || isKnown) return;
    if (!isCaughtUp && !readCloudConsent(settings).required) {
      debugLog('[nightly] a run was missed');
      notificationStore.addNotification({
        type: 'nightly_missed',
        title: 'Nightly Schedule Missed',
        message:
          "Kestrelbay was closed when last night's consolidation + dream cycle were scheduled to run. Open Background Tasks to run them now.",
        targetView: 'tasks',
      });
    }
    await settingsManager.changeSettings(() => noMissedRuns(clock));
  } catch {
    debugLog('[nightly] missed runs not checked');
  }
}

/** To be saved with each change of the schedule: what was planned before it is no longer missed. */
export function noMissedRuns(clock: Clock): { lastNightlyMissedNotifiedAt: string } {
  return { lastNightlyMissedNotifiedAt: new Date(clock.now()).toISOString() };
}
