import { findNextTimeOfDay } from '#base/clock/alarm.js';
import type { Clock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import { DAY_MS } from '#shared/values/durations.js';
import { toPastTime } from '#shared/values/recorded-times.js';
import type { Settings } from '../../../settings/settings.js';
import type { NotificationStore } from '../notifications/notification-store.js';
import { readNightlySettings } from './nightly-settings.js';

type MissedRunServices = {
  settingsManager: Pick<Settings, 'getSettings' | 'changeSettings'>;
  notificationStore: Pick<NotificationStore, 'addNotification'>;
  debugLog: DebugLog;
  clock: Clock;
};

/**
 * To be asked once after the start: tells the user that the application was closed when the nightly work was due, unless
 * this start makes up for it. Whoever has never left it open at night has to learn that too, so the first start only notes
 * the time.
 */
export async function checkAndNotifyMissedSchedule(
  services: MissedRunServices,
  { startedMs, isCaughtUp }: { startedMs: number; isCaughtUp: boolean },
): Promise<void> {
  const { settingsManager, notificationStore, debugLog, clock } = services;
  try {
    const settings = settingsManager.getSettings();
    const { enabled, hour, minute } = readNightlySettings(settings);
    if (!enabled) return;
    const { lastNightlyFireAt = null, lastNightlyMissedNotifiedAt = null } = settings;
    const knownMs = [lastNightlyFireAt, lastNightlyMissedNotifiedAt].map(
      (time) => toPastTime(time, clock) ?? 0,
    );
    const lastKnownMs = Math.max(...knownMs);
    const latestMs = findNextTimeOfDay(hour, minute, clock.now() - DAY_MS);
    if (latestMs >= startedMs || latestMs <= lastKnownMs) return;
    if (lastKnownMs > 0 && !isCaughtUp) {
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
