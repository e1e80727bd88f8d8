import { createAlarm, findNextTimeOfDay } from '#base/clock/alarm.js';
import type { Clock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import type { AutoBackupConfig } from '#shared/exports/data-management.js';
import { formatByteSize } from '#shared/texts/format-byte-size.js';
import { DAY_MS } from '#shared/values/durations.js';
import { toPastTime } from '#shared/values/recorded-times.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { Settings } from '../../../settings/settings.js';
import type { NotificationStore } from '../../jobs/notifications/notification-store.js';
import { noteBackupRun, readBackupConfig, readBackupRuns } from './backup-settings.js';
import type { DiskBackup } from './disk-backups.js';

type ScheduleServices = {
  settingsManager: Pick<Settings, 'getSettings' | 'changeSettings'>;
  activeProfileId: string;
  notificationStore: Pick<NotificationStore, 'addNotification'>;
  debugLog: DebugLog;
  clock: Clock;
  runDiskBackup(): Promise<DiskBackup | null>;
};

type Times = Pick<AutoBackupConfig, 'intervalDays' | 'hour' | 'minute'>;

/** A backup that began some seconds after its time must not move the next one to another day. */
const SLACK_MS = 60_000;
const START_DELAY_MS = 6000;
const MAKING_UP_DELAY_MS = 5 * 60_000;

/** The backups that are made by themselves. */
export function createBackupSchedule(services: ScheduleServices) {
  const { settingsManager, activeProfileId, notificationStore, debugLog, clock, runDiskBackup } = services;
  const alarm = createAlarm(clock);

  /** To be called once: the server answers first. */
  function start(): void {
    clock.after(START_DELAY_MS, () => {
      try {
        armBackupSchedule();
        if (wasMissed()) clock.after(MAKING_UP_DELAY_MS, runIfStillMissed);
      } catch {
        debugLog('[backup] schedule not set');
      }
    });
  }

  /** Follows the stored settings from now on. */
  function armBackupSchedule(): void {
    alarm.cancel();
    const config = readBackupConfig(settingsManager);
    if (!config.enabled) return;
    if (readLastMs() === undefined && readWaitingMs() === undefined) {
      const waitingSince = new Date(clock.now()).toISOString();
      // If it fails, the next start begins to wait.
      noteBackupRun(settingsManager, activeProfileId, { waitingSince }).catch(() => {});
    }
    // Read each time: a backup of last night is none any more once a clock that was ahead has been set right.
    alarm.set((afterMs) => findNextBackup(config, readLastMs(), afterMs), fire);
  }

  async function fire(): Promise<void> {
    try {
      const backup = await runDiskBackup();
      if (backup) {
        const { fileName, sizeBytes } = backup.result;
        notify('backup_completed', 'Backup complete', `Saved ${fileName} (${formatByteSize(sizeBytes)})`);
      }
    } catch (error) {
      notify('backup_failed', 'Backup failed', errorMessage(error));
    }
    try {
      armBackupSchedule();
    } catch {
      debugLog('[backup] schedule not set');
    }
  }

  function notify(type: string, title: string, message: string): void {
    notificationStore.addNotification({ type, title, message, targetView: 'dataManagement' });
  }

  /**
   * A backup that is due waits for its time of day. Who never has the application open then would have none at all: once
   * that time has passed twice, the backup is made up for.
   */
  function wasMissed(): boolean {
    const config = readBackupConfig(settingsManager);
    const sinceMs = readLastMs() ?? readWaitingMs();
    if (!config.enabled || sinceMs === undefined) return false;
    return findNextBackup(config, readLastMs(), sinceMs) + DAY_MS <= clock.now();
  }

  function runIfStillMissed(): void {
    if (wasMissed()) void fire();
  }

  function readLastMs(): number | undefined {
    const { lastBackupStartedAt, lastBackupAt } = readBackupRuns(settingsManager, activeProfileId);
    return toPastTime(lastBackupStartedAt ?? lastBackupAt ?? null, clock);
  }

  function readWaitingMs(): number | undefined {
    return toPastTime(readBackupRuns(settingsManager, activeProfileId).waitingSince ?? null, clock);
  }

  function getNextScheduledAt(): string | null {
    const next = alarm.getNext();
    return next === null ? null : new Date(next).toISOString();
  }

  return { start, armBackupSchedule, getNextScheduledAt };
}

/** The first time of day, after a moment, at which the last backup is as many days old as it may get. */
function findNextBackup(
  { intervalDays, hour, minute }: Times,
  lastMs: number | undefined,
  afterMs: number,
): number {
  if (lastMs === undefined) return findNextTimeOfDay(hour, minute, afterMs);
  const due = new Date(lastMs);
  // By the calendar: a day may have 23 hours.
  due.setDate(due.getDate() + intervalDays);
  return findNextTimeOfDay(hour, minute, Math.max(afterMs, due.getTime() - SLACK_MS));
}
