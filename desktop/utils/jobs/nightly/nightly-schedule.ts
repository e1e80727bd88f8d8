/*
 * Starts background processing once after the start and then each night at the time from the
 * settings. Firing notes the time, starts consolidation if the cloud gate lets it, and sets off
 * the import checks; a few seconds later the alarm is set again from the settings as they are
 * then. The alarm, the pending rearming and the power lock are shared state, and cancelling has to
 * end all three.
 */
import { createAlarm, findNextTimeOfDay } from '#base/clock/alarm.js';
import { systemClock } from '#base/clock/clock.js';
import { DIGEST_AGE_DAYS } from '#shared/memory/consolidation.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';
import type { SettingsValues } from '../../../settings/settings.js';
import { apiFetch } from '../../system/http/api-fetch.js';
import type { InternalJobs } from '../registry/internal-jobs.js';
import { createCloudGate } from './cloud-consent.js';
import { checkAndNotifyMissedSchedule, noMissedRuns } from './missed-run.js';
import { readNightlySettings } from './nightly-settings.js';
import { createPowerLock } from './power-lock.js';

type NightlyServices = Pick<
  RouteContext,
  'clock' | 'debugLog' | 'desktopApp' | 'notificationStore' | 'settingsManager'
> &
  Pick<InternalJobs, 'startJob'>;

export type NightlySchedule = ReturnType<typeof createNightlySchedule>;

const REARMING_DELAY_MS = 5000;
const IMPORT_CHECKS = [
  '/api/claude-code/auto-import-check?force=true',
  '/api/cursor/auto-import-check?force=true',
  '/api/imports/twitter/auto-import-check?force=true',
];

/** The work that begins without the user: some after each start, the most at night. */
export function createNightlySchedule(services: NightlyServices) {
  const { settingsManager, notificationStore, desktopApp, debugLog, startJob } = services;
  const { clock = systemClock } = services;
  // Taken at creation, not when the startup work runs, so that a nightly time that falls between
  // the two is still noticed.
  const startedMs = clock.now();
  const alarm = createAlarm(clock);
  const cloudBackgroundAllowed = createCloudGate(services);
  const powerLock = createPowerLock({ preventSleep: () => desktopApp.preventSleep(), clock });
  let cancelRearming = () => {};

  function runStartupAutoProcess(): void {
    let isCaughtUp = false;
    if (settingsManager.getSettings().autoProcessOnStartup === true) {
      isCaughtUp = startConsolidation({ _trigger: 'startup' });
      // Costs nothing, and without it new memories are found by their words only.
      startJob('embed-index', { continuous: true, batchSize: 200, topNeighbors: 5 });
    } else debugLog('[nightly] nothing is processed at the start');
    // Not awaited, but it reads the settings before its first wait, so it still sees the last
    // firing as stored before the one that may follow below.
    void checkAndNotifyMissedSchedule({ ...services, clock }, { startedMs, isCaughtUp });
    const { enabled, hour, minute } = readNightlySettings(settingsManager.getSettings());
    // With the time at 02:15, a start at 02:14:58 and this line reached at 02:15:03, the next time
    // after the start is 02:15:00. That has passed, so the work fires now; an alarm set from now
    // on would wait until tomorrow.
    const hasComeSinceStart = findNextTimeOfDay(hour, minute, startedMs) <= clock.now();
    if (enabled && hasComeSinceStart) fireNightlySchedule();
    else armNightlySchedule();
  }

  /** Follows the stored settings from now on. */
  function armNightlySchedule(): void {
    // A rearming still pending from the last firing would otherwise do all this a second time.
    cancelRearming();
    const { enabled, hour, minute } = readNightlySettings(settingsManager.getSettings());
    if (enabled) alarm.set((afterMs) => findNextTimeOfDay(hour, minute, afterMs), fireNightlySchedule);
    else alarm.cancel();
  }

  function fireNightlySchedule(): void {
    // First, so that tomorrow comes whatever happens here.
    cancelRearming = clock.after(REARMING_DELAY_MS, armNightlySchedule);
    debugLog('[nightly] begins');
    const settings = settingsManager.getSettings();
    const lastNightlyFireAt = new Date(clock.now()).toISOString();
    // If it fails, the next start may tell of a missed night, which is no reason to miss it.
    settingsManager.changeSettings(() => ({ lastNightlyFireAt })).catch(() => {});
    // Held unless the setting is exactly `false`, so a missing value keeps the computer awake too.
    if (settings.nightlyPowerSaveBlockerEnabled !== false) powerLock.acquireNightlyPowerLock();
    const { maxGroups } = readNightlySettings(settings);
    // A limit of 20 gives `{ maxGroups: 20 }`; null, which also stands for a stored 0, asks for
    // all groups.
    const extent = maxGroups ? { maxGroups } : { processAllGroups: true };
    if (startConsolidation({ _trigger: 'nightly', ...extent })) {
      notificationStore.addNotification({
        type: 'nightly_ran',
        title: 'Nightly Schedule Ran',
        message: 'Nightly consolidation pipeline triggered',
        targetView: 'tasks',
      });
    }
    // Nobody waits for these checks, and each catches its own failure, so one cannot stop the
    // others. They run even where consolidation was held back.
    for (const path of IMPORT_CHECKS) {
      apiFetch(path).catch(() => debugLog('[nightly] import check failed'));
    }
  }

  /** The dream cycle follows it. False where the user has not allowed it. */
  function startConsolidation(options: JsonRecord): boolean {
    const isAllowed = cloudBackgroundAllowed();
    // `options` come last, so a caller that passes `olderThanDays` would override the age given
    // here.
    if (isAllowed) startJob('consolidation-write', { olderThanDays: DIGEST_AGE_DAYS.byItself, ...options });
    return isAllowed;
  }

  return {
    runStartupAutoProcess,
    armNightlySchedule,
    async changeSchedule(changes: Partial<SettingsValues>): Promise<void> {
      if (Object.keys(changes).length > 0) {
        // Saved before rearming, which reads the stored settings. If saving fails, the alarm stays
        // as it was.
        await settingsManager.saveSettings({ ...changes, ...noMissedRuns(clock) });
      }
      armNightlySchedule();
    },
    cancelSchedule(): void {
      // Within five seconds of a firing, cancelling the alarm alone would not do: the pending
      // rearming would set it again.
      cancelRearming();
      alarm.cancel();
      powerLock.releaseNightlyPowerLock();
    },
    getScheduledAt(): string | null {
      const next = alarm.getNext();
      return next === null ? null : new Date(next).toISOString();
    },
  };
}
