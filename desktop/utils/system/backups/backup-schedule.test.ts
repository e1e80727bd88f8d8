/*
 * Plays whole days of the backup schedule on a test clock, in a time zone whose clocks change.
 * Each test opens the program at a moment, moves the clock on and compares the local times at
 * which backups began. The disk backup is replaced by a function that records its start and then
 * fails or notes the run in the settings, from which the schedule works out the next one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { DAY_MS, HOUR_MS } from '#shared/values/durations.js';
import type { SettingsValues } from '../../../settings/settings.js';
import { createTestSettings } from '../../../settings/test-settings.js';
import { createNotificationStore } from '../../jobs/notifications/notification-store.js';
import { createBackupSchedule } from './backup-schedule.js';
import { noteBackupRun } from './backup-settings.js';

/**
 * Made once for each test, not for each opening, so that a program opened again finds the runs
 * noted before.
 */
let settings: ReturnType<typeof createTestSettings>;
beforeEach(() => {
  settings = createTestSettings('/');
});
// Summer time begins on 8 March there.
beforeEach(() => void vi.stubEnv('TZ', 'America/New_York'));
afterEach(() => void vi.unstubAllEnvs());

type AutoBackup = NonNullable<SettingsValues['autoBackup']>;

/** A program that is open from `start` on; answers when backups began, as day and hour. */
async function open(
  start: string,
  { autoBackup, failure }: { autoBackup?: AutoBackup; failure?: string } = {},
) {
  const testClock = createTestClock(Date.parse(start));
  let aheadMs = 0;
  // Shifts only what the clock reads, to imitate a wrong system time.
  const clock = { ...testClock, now: () => testClock.now() + aheadMs };
  const notificationStore = createNotificationStore({ clock });
  const runs: string[] = [];
  if (autoBackup) await settings.saveSettings({ autoBackup });
  const schedule = createBackupSchedule({
    settingsManager: settings,
    activeProfileId: 'ada',
    notificationStore,
    debugLog: () => {},
    clock,
    async runDiskBackup() {
      const began = new Date(clock.now());
      // Recorded before the failure below, so that failed attempts are listed too.
      runs.push(`${began.getDate()} ${began.getHours()}:${String(began.getMinutes()).padStart(2, '0')}`);
      if (failure) throw new Error(failure);
      await noteBackupRun(settings, 'ada', {
        lastBackupStartedAt: began.toISOString(),
        // It takes three minutes.
        lastBackupAt: new Date(clock.now() + 180_000).toISOString(),
      });
      const result = { fileName: 'a.zip', filePath: '/a.zip', fileCount: 1, sizeBytes: 1536 };
      return { result, destDir: '/', prune: { removed: [], refused: [], skipped: null } };
    },
  });
  // Arms nothing until the clock has moved past the start delay.
  schedule.start();
  const setAhead = (days: number) => {
    aheadMs = days * DAY_MS;
  };
  return { clock, runs, schedule, setAhead, notices: notificationStore.getNotifications };
}

test('every day means every day, also when the clocks change and the backup takes long', async () => {
  const { clock, runs, notices } = await open('2026-03-06T12:00:00-05:00', {
    autoBackup: { enabled: true, intervalDays: 1, hour: 3 },
  });
  await clock.advance(4 * DAY_MS);
  // Only 23 hours lie between the backups of the 7th and the 8th. Counted as 24 hours, the second
  // would fall due at 4:00 and slip to the 9th.
  expect(runs).toEqual(['7 3:00', '8 3:00', '9 3:00', '10 3:00']);
  expect(notices()[0]).toMatchObject({
    type: 'backup_completed',
    title: 'Backup complete',
    message: 'Saved a.zip (1.5 KB)',
    targetView: 'dataManagement',
  });
});

// The limit for making up is one day past the planned time. From 27 May 12:00 the plan is 4 June
// 3:00, so at noon that day it can still wait for the next night. From 25 May it is 2 June 3:00,
// more than a day ago, so the backup comes five minutes after the start.
test.each<[string, AutoBackup, string[]]>([
  [
    'a week after the last one',
    { lastBackupStartedAt: '2026-06-01T03:00:01-04:00', lastBackupAt: '2026-06-01T03:03:00-04:00' },
    ['8 3:00', '15 3:00'],
  ],
  [
    'when a week is over since one by hand',
    { lastBackupAt: '2026-06-01T20:00:00-04:00' },
    ['9 3:00', '16 3:00'],
  ],
  [
    'at its next time when one was missed',
    { lastBackupAt: '2026-05-27T12:00:00-04:00' },
    ['5 3:00', '12 3:00'],
  ],
  ['soon when more were missed', { lastBackupAt: '2026-05-25T12:00:00-04:00' }, ['4 12:05', '12 3:00']],
  ['as the first one after a wrong clock', { lastBackupAt: '2031-01-01T00:00:00Z' }, ['5 3:00', '12 3:00']],
])('a weekly backup comes %s', async (_when, last, expected) => {
  const { clock, runs } = await open('2026-06-04T12:00:00-04:00', { autoBackup: { enabled: true, ...last } });
  await clock.advance(13 * DAY_MS);
  expect(runs).toEqual(expected);
});

test('a clock that was ahead for a night stops no later backup', async () => {
  const { clock, runs, setAhead } = await open('2026-06-04T12:00:00-04:00', {
    autoBackup: { enabled: true, intervalDays: 1 },
  });
  await clock.advance(DAY_MS);
  // A backup that begins now is noted with a start 400 days ahead, which must not count once the
  // clock is right again.
  setAhead(400);
  await clock.advance(DAY_MS);
  setAhead(0);
  runs.length = 0;
  await clock.advance(2 * DAY_MS);
  expect(runs).toEqual(['7 3:00', '8 3:00']);
});

test('who never has the program open at night gets a backup in the evening', async () => {
  const runs: string[] = [];
  for (let day = 1; day <= 10; day++) {
    const evening = await open(`2026-06-${String(day).padStart(2, '0')}T18:00:00-04:00`, {
      autoBackup: day === 1 ? { enabled: true, intervalDays: 3 } : undefined,
    });
    // Ends at 23:00, so 3:00 is never reached while the program is open.
    await evening.clock.advance(5 * HOUR_MS);
    runs.push(...evening.runs);
  }
  // Waiting since the 1st, the plan is 3:00 on the 2nd, and a day later it counts as missed: made
  // up on the 3rd. Three days on is the evening of the 6th, so the plan is the 7th at 3:00 and the
  // 8th makes up for it.
  expect(runs).toEqual(['3 18:05', '8 18:05']);
});

test('a failed backup is told, and tried again the next day', async () => {
  const { clock, runs, notices, schedule } = await open('2026-06-04T12:00:00-04:00', {
    autoBackup: { enabled: true, hour: 20 },
    failure: 'The disk is full',
  });
  await clock.advance(2 * DAY_MS);
  // A failed run is not noted, so the weekly interval does not start and the next 20:00 is taken.
  expect(runs).toEqual(['4 20:00', '5 20:00']);
  expect(notices()[0]).toMatchObject({ type: 'backup_failed', message: 'The disk is full' });
  await settings.saveSettings({ autoBackup: { enabled: false } });
  // Arming cancels the old alarm before it reads the settings, so nothing stays planned.
  schedule.armBackupSchedule();
  expect(schedule.getNextScheduledAt()).toBeNull();
});
