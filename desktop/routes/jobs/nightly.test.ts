/*
 * Drives the schedule, startup and consent routes of the nightly work through a test server, with
 * a clock that the tests advance themselves. `open` starts such a server with one old memory and a
 * fixed memo as the model's answer, and its helpers read back notices, job types and the schedule.
 * Tests of the night itself first advance past the startup delay, because the schedule is not
 * armed before that, and then past the hour of the night. Jobs that the clock sets off end
 * asynchronously, so their results are polled for.
 */
import { expect, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { DAY_MS } from '#shared/values/durations.js';
import type { SettingsValues } from '../../settings/settings.js';
import { openDream } from '../../utils/jobs/dream-cycle/dream-test-server.js';

const STARTUP_MS = 45_000;
/** Ten in the morning, where the user is. */
const MORNING = new Date(2026, 4, 10, 10);
/**
 * Days of May 2026 in local time, as the schedule is set in local hours; months count from zero.
 * `at(11, 2, 15)` is 2:15 in the night after `MORNING`.
 */
const at = (day: number, hour: number, minute = 0) => new Date(2026, 4, day, hour, minute).toISOString();

async function open(settings: Partial<SettingsValues> = {}, startMs = MORNING.getTime()) {
  const clock = createTestClock(startMs);
  const memories = [
    { id: 'a', type: 'chat', timestamp: '2025-03-01T00:00:00.000Z', content: 'We bought the boat' },
  ];
  const night = await openDream({
    memories,
    settings,
    clock,
    answers: { 'consolidation-memo': '- A boat.' },
  });
  return {
    ...night,
    clock,
    readNotices: () => night.notifications.getNotifications().map(({ type }) => type),
    readJobs: async (): Promise<string[]> =>
      (await night.get('/jobs')).body.jobs.map(({ type }: { type: string }) => type),
    readSchedule: async () => (await night.get('/settings/nightly-schedule')).body,
  };
}

test('without consent to a paid model, only what is free begins by itself', async () => {
  const night = await open();
  const schedule = { enabled: true, hour: 2, minute: 15, maxGroups: null };
  // The schedule is on at 2:15 without a setting given, yet no time is armed until the startup
  // delay has passed.
  expect(await night.readSchedule()).toEqual({ ...schedule, scheduledAt: null });
  expect((await night.get('/settings/background-cloud-consent')).body).toEqual({
    enabled: false,
    processingModel: 'gemini-3.5-flash-lite',
    localProcessing: false,
    required: true,
  });

  await night.clock.advance(STARTUP_MS);
  // Embedding begins without consent. Summing up would use the paid model, so it is left out and
  // the user gets a notice instead.
  expect(await night.readJobs()).toEqual(['embed-index']);
  expect(await night.readSchedule()).toEqual({ ...schedule, scheduledAt: at(11, 2, 15) });
  const [nudge] = night.notifications.getNotifications().slice(-1);
  expect(nudge).toMatchObject({
    type: 'cloud-consent-needed',
    message: expect.stringContaining('would use gemini-3.5-flash-lite, a paid cloud model.'),
  });

  // The spy has to stand before the clock moves on to the night. What it returns is the function
  // that lets the computer sleep again, so the counts below show one hold taken and one released.
  const preventSleep = vi.spyOn(night.desktopApp, 'preventSleep');
  const allowSleep = vi.fn();
  preventSleep.mockReturnValue(allowSleep);
  // From 10:00:45, seventeen hours lead to 3:00:45 on the 11th, which is past 2:15.
  await night.clock.advance(17 * 60 * 60_000);
  // The firing is noted although nothing was allowed to run, and the schedule moves on to the
  // 12th.
  await expect.poll(() => night.settings.getSettings().lastNightlyFireAt).toBe(at(11, 2, 15));
  // Neither `nightly_ran` nor a second request for consent has come during the night.
  expect(night.readNotices().filter((type) => /^(nightly|cloud)/.test(type!))).toEqual([
    'cloud-consent-needed',
  ]);
  expect(await night.readJobs()).toEqual(['embed-index']);
  expect((await night.readSchedule()).scheduledAt).toBe(at(12, 2, 15));
  expect(preventSleep).toHaveBeenCalledOnce();
  expect(allowSleep).toHaveBeenCalledOnce();
});

// One of the two is enough: consent to the paid model, or a local model for the memos without
// consent.
test.each<Partial<SettingsValues>>([
  { backgroundCloudConsent: true },
  { modelLanes: { memoGeneration: { active: 'local:small.gguf' } } },
])('the night sums memories up and then embeds them all: %j', async (settings) => {
  const night = await open({ autoProcessOnStartup: false, ...settings });
  await night.clock.advance(STARTUP_MS);
  // Processing at the start is switched off, so the jobs seen later come from the night.
  expect(await night.readJobs()).toEqual([]);
  await night.clock.advance(DAY_MS);
  await vi.waitFor(async () =>
    expect(await night.readJobs()).toEqual(['consolidation-write', 'embed-index']),
  );
  expect(night.readNotices()).toContain('nightly_ran');
  expect((await night.get('/jobs/consolidation/last-run')).body.summary).toMatchObject({
    trigger: 'nightly',
    memosCreated: 1,
  });
});

test('a night that begins while the application starts is not lost', async () => {
  const settings = { autoProcessOnStartup: false, backgroundCloudConsent: true, nightlyScheduleHour: 10 };
  // The start is at 9:59:40 and the schedule says 10:00, so the time passes within the 45 seconds
  // of the startup delay.
  const night = await open({ ...settings, nightlyScheduleMinute: 0 }, MORNING.getTime() - 20_000);
  await night.clock.advance(STARTUP_MS);
  expect(night.readNotices()).toContain('nightly_ran');
  // Twelve hours on it is 22:00:25, and the next time is 10:00 on the 11th.
  await night.clock.advance(DAY_MS / 2);
  expect((await night.readSchedule()).scheduledAt).toBe(at(11, 10));
});

// Each row holds the settings found by a start on the 10th at 10:00, and the number of notices
// expected. With the last firing on the 7th, the nights of the 8th, 9th and 10th were missed,
// which still makes one notice. Without a recorded firing nothing counts as missed.
test.each<[string, Partial<SettingsValues>, number]>([
  ['a first start', {}, 0],
  ['open last night', { lastNightlyFireAt: at(10, 2, 15) }, 0],
  ['closed for three nights', { lastNightlyFireAt: at(7, 2, 15) }, 1],
  ['never open at night', { lastNightlyMissedNotifiedAt: at(9, 20) }, 0],
  ['not allowed', { lastNightlyFireAt: at(7, 2, 15), backgroundCloudConsent: false }, 0],
  ['told this morning', { lastNightlyFireAt: at(7, 2, 15), lastNightlyMissedNotifiedAt: at(10, 8) }, 0],
  ['made up for by this start', { lastNightlyFireAt: at(7, 2, 15), autoProcessOnStartup: true }, 0],
  ['switched off', { lastNightlyFireAt: at(7, 2, 15), nightlyScheduleEnabled: false }, 0],
])('a missed night is told once: %s', async (_name, settings, count) => {
  const night = await open({ autoProcessOnStartup: false, backgroundCloudConsent: true, ...settings });
  await night.clock.advance(STARTUP_MS);
  expect(night.readNotices().filter((type) => type === 'nightly_missed')).toHaveLength(count);
  // Neither a new time that has passed today nor a second start is a missed night.
  await night.post('/settings/nightly-schedule', { enabled: true, hour: 9 });
  // The minute was not sent and stays 15. At 10:00:45 the time 9:15 has passed, so the next one is
  // tomorrow's.
  expect((await night.readSchedule()).scheduledAt).toBe(at(11, 9, 15));
  // The second start takes over the saved settings, and with them what the first one noted about
  // nights and notices.
  const again = await open(night.settings.getSettings());
  await again.clock.advance(STARTUP_MS);
  expect(again.readNotices()).not.toContain('nightly_missed');
});

test('whatever time is asked for becomes one that a clock can show', async () => {
  const night = await open();
  // Each row is posted on top of the ones before. An unreadable hour becomes 2 and an unreadable
  // minute 0, not the 15 that holds while none is set. Fractions are cut off, and values beyond
  // the clock go to its nearest end.
  for (const [changes, saved] of [
    [
      { hour: 0, minute: -5 },
      { hour: 0, minute: 0 },
    ],
    [
      { hour: 'abc', minute: 'abc' },
      { hour: 2, minute: 0 },
    ],
    [
      { hour: 30, minute: 75 },
      { hour: 23, minute: 59 },
    ],
    [
      { hour: 7.9, minute: '12 past' },
      { hour: 7, minute: 12 },
    ],
    [{ maxGroups: 'abc' }, { maxGroups: 1 }],
    [{ maxGroups: 2.9 }, { maxGroups: 2 }],
    [{ maxGroups: 0 }, { maxGroups: null }],
    [{ enabled: false }, { enabled: false, scheduledAt: null }],
  ]) {
    expect((await night.post('/settings/nightly-schedule', changes)).body.ok).toBe(true);
    expect(await night.readSchedule()).toMatchObject(saved!);
  }
  // Hour 99 becomes 23. The clock still stands at 10:00 on the 10th, so 23:01 is yet to come
  // today. The preset also switches on what the last row switched off.
  const preset = await night.post('/jobs/schedule-nightly-preset', { enabled: true, hour: 99, minute: 1 });
  expect(preset.body).toEqual({ ok: true, scheduledAt: at(10, 23, 1) });
  await night.post('/jobs/schedule-cancel');
  // Cancelling drops the armed time but keeps the settings, from which the next post arms the same
  // time again.
  expect((await night.get('/jobs/schedule-once')).body).toEqual({
    scheduledAt: null,
    enabled: true,
    hour: 23,
    minute: 1,
  });
  expect((await night.post('/jobs/schedule-once')).body.scheduledAt).toBe(at(10, 23, 1));
});

test('consent has to be given in so many words, and the work after a start to be switched off', async () => {
  const night = await open();
  // The string 'true' and a missing field count as no consent, but they leave the work after a
  // start switched on.
  for (const [body, consent, auto] of [
    [{ enabled: true }, true, true],
    [{ enabled: 'true' }, false, true],
    [{ enabled: false }, false, false],
    [{}, false, true],
  ]) {
    for (const [path, enabled] of [
      ['/settings/background-cloud-consent', consent],
      ['/settings/auto-process', auto],
    ] as const) {
      expect((await night.post(path, body)).body).toEqual({ enabled });
      expect((await night.get(path)).body.enabled).toBe(enabled);
    }
  }
});
