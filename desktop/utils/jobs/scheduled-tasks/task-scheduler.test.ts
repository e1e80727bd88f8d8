/*
 * The tests call a scheduler's `tick` themselves and move a test clock, so none waits for a real
 * timer. Tasks are kept in a temporary folder that the test's own store shares with the schedulers
 * it creates, and what ran is read back from the run histories there and from the notifications.
 * Scripts that must overlap with other steps signal through files: the test polls for the first
 * one, takes its steps, then writes the second to let the script end.
 */
import { existsSync } from 'node:fs';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import type { TaskRunEntry } from '#shared/plans/scheduled-tasks.js';
import { HOUR_MS, MINUTE_MS } from '#shared/values/durations.js';
import { fillDisk } from '../../../testing/fill-disk.js';
import { createTestErrands } from '../errands/test-errands.js';
import { createNotificationStore } from '../notifications/notification-store.js';
import { findMissedRun } from './find-missed-run.js';
import { createScheduledTaskStore } from './scheduled-task-store.js';
import { createTaskScheduler } from './task-scheduler.js';

let clock: ReturnType<typeof createTestClock>;
let notifications: ReturnType<typeof createNotificationStore>;
let isAllowed: boolean;
let taskRoot: string;
let store: ReturnType<typeof createScheduledTaskStore>;

/**
 * Reads `isAllowed` at each call, so a test can switch the permission while a scheduler exists.
 */
const settingsManager = { getSettings: () => ({ scheduledTasksExecutionEnabled: isAllowed }) as never };

beforeEach(async () => {
  // A whole hour in every time zone but a few.
  clock = createTestClock();
  notifications = createNotificationStore({ clock });
  isAllowed = true;
  taskRoot = await mkdtemp(join(tmpdir(), 'scheduler-'));
  store = createScheduledTaskStore({
    getProfileRoot: () => taskRoot,
    settingsManager,
    clock,
  });
});
afterEach(() => rm(taskRoot, { recursive: true }));

/**
 * Each scheduler begins with no memory of started minutes, while the tasks in `taskRoot` stay. A
 * second call within a test therefore acts as a restart.
 */
const createScheduler = () =>
  createTaskScheduler({
    settingsManager,
    notificationStore: notifications,
    getProfileRoot: () => taskRoot,
    getPort: () => 8766,
    llmHelpers: { localLLM: async () => '', llm: async () => '' },
    errands: createTestErrands(),
    debugLog: () => {},
    clock,
  });

const addTask = (name: string, schedule = '* * * * *', code = '') =>
  store.createTask({ name, schedule, code, enabled: true });

/** A script that tells that it has begun, and ends when it may. */
const waitFor = (hasBegun: string, mayEnd: string) => `
  fs.writeFileSync(${JSON.stringify(hasBegun)}, '');
  while (!fs.existsSync(${JSON.stringify(mayEnd)})) await new Promise(setImmediate);
`;

/** How often each task has run. */
async function countRuns() {
  const tasks = await store.listTasks();
  // Keyed by name, so the tasks of one test need different names. A deleted task has no key, and a
  // run counts only once it has ended and been recorded.
  return Object.fromEntries(tasks.map(({ name, runHistory }) => [name, runHistory.length]));
}

test('a task runs once in its minute, however many ticks fall into it', async () => {
  await addTask('news');
  await store.createTask({ name: 'off', schedule: '* * * * *' });
  await addTask('wrong', 'now and then');
  const { tick } = createScheduler();
  await tick();
  // Thirty seconds later it is still the minute noted for the first run, so `isDue` refuses. The
  // next thirty reach a new minute, and the task runs again.
  await clock.advance(MINUTE_MS / 2);
  await tick();
  expect(await countRuns()).toEqual({ news: 1, off: 0, wrong: 0 });
  await clock.advance(MINUTE_MS / 2);
  await tick();
  expect(await countRuns()).toMatchObject({ news: 2 });
});

test('after a restart within its minute a task does not run again, though nothing tells how the first run ended', async () => {
  const hasBegun = join(taskRoot, 'begun');
  const mayEnd = join(taskRoot, 'end');
  await addTask('post', '0 * * * *', waitFor(hasBegun, mayEnd));
  // Not awaited, as the script holds this tick until `mayEnd` exists. `runFor` notes the start in
  // the store before it runs the script, and that note is what the second scheduler has to go by.
  const cutShort = createScheduler().tick();
  await expect.poll(() => existsSync(hasBegun)).toBe(true);
  await clock.advance(MINUTE_MS / 2);
  const restarted = createScheduler().tick();
  await writeFile(mayEnd, '');
  await Promise.all([cutShort, restarted]);
  expect(await countRuns()).toEqual({ post: 1 });
});

test('a minute that the timer steps over is made up for, a night of sleep is not', async () => {
  await addTask('hourly', '0 * * * *');
  const { tick } = createScheduler();
  await clock.advance(59 * MINUTE_MS);
  await tick();
  // From minute 59 to 61 is a gap of exactly two, so the tick also checks minute 60, in which the
  // task was due.
  await clock.advance(2 * MINUTE_MS);
  await tick();
  expect(await countRuns()).toEqual({ hourly: 1 });
  // From minute 61 to 121 the gap is 60, so the tick checks minute 121 alone, and the run due at
  // 120 is dropped.
  await clock.advance(60 * MINUTE_MS);
  await tick();
  expect(await countRuns()).toEqual({ hourly: 1 });
});

test('a slow task does not make the next one run twice', async () => {
  const hasBegun = join(taskRoot, 'begun');
  const mayEnd = join(taskRoot, 'end');
  await addTask('slow', '0 * * * *', waitFor(hasBegun, mayEnd));
  await addTask('next', '0 * * * *');
  const { tick } = createScheduler();
  const slowTick = tick();
  await expect.poll(() => existsSync(hasBegun)).toBe(true);
  await clock.advance(MINUTE_MS / 2);
  // Still the same minute: `slow` is noted as started and is passed over, while `next` has not
  // begun and runs here. When `slow` ends, the first tick reads `next` again, finds it started for
  // this minute and leaves it.
  await tick();
  expect(await countRuns()).toEqual({ slow: 0, next: 1 });
  await clock.advance(MINUTE_MS / 2);
  // The next minute has come, but the starts noted for the past one must survive this tick,
  // because the first tick has yet to check `next`.
  await tick();
  await writeFile(mayEnd, '');
  await slowTick;
  expect(await countRuns()).toEqual({ slow: 1, next: 1 });
});

test('a task that waits for a slow one was not missed, and does not run again when the user has run it meanwhile', async () => {
  const hasBegun = join(taskRoot, 'begun');
  const mayEnd = join(taskRoot, 'end');
  await addTask('slow', '0 * * * *', waitFor(hasBegun, mayEnd));
  // `getHours` gives the local hour, so the task falls due together with `slow` once the clock has
  // moved on by an hour.
  const { id } = await addTask('daily', `0 ${new Date(clock.now() + HOUR_MS).getHours()} * * *`);
  await clock.advance(HOUR_MS);
  const slowTick = createScheduler().tick();
  await expect.poll(() => existsSync(hasBegun)).toBe(true);
  await clock.advance(3 * MINUTE_MS);
  const findMissed = async () => findMissedRun((await store.getTask(id))!, clock);
  // Three minutes late, but the waiting tick holds the task's id in `tasksAtHand`, so it does not
  // count as missed.
  expect(await findMissed()).toBe(null);
  const startedAt = new Date(clock.now()).toISOString();
  // Recorded three minutes after the due one. The tick reads the task again before starting it,
  // and a last run in a later minute also rules out the earlier one.
  await store.appendRunHistory(id, { runId: 'by hand', startedAt, triggeredBy: 'manual' } as TaskRunEntry);
  await writeFile(mayEnd, '');
  await slowTick;
  expect(await countRuns()).toEqual({ slow: 1, daily: 1 });
});

test('what the user disarms or deletes while it waits for a slow task does not run', async () => {
  const hasBegun = join(taskRoot, 'begun');
  const mayEnd = join(taskRoot, 'end');
  // Has to be run before the other two. They would otherwise have finished by the time the script
  // signals, and there would be nothing left to disarm or delete.
  await addTask('slow', '0 * * * *', waitFor(hasBegun, mayEnd));
  const disarmed = await addTask('disarmed', '0 * * * *');
  const deleted = await addTask('deleted', '0 * * * *');
  const slowTick = createScheduler().tick();
  await expect.poll(() => existsSync(hasBegun)).toBe(true);
  await store.updateTask(disarmed.id, { enabled: false });
  await store.deleteTask(deleted.id);
  await writeFile(mayEnd, '');
  await slowTick;
  expect(await countRuns()).toEqual({ slow: 1, disarmed: 0 });
});

test('a task that is deleted while it runs ends without a word', async () => {
  const hasBegun = join(taskRoot, 'begun');
  // Nobody writes the file `never`, so the script cannot end by itself. The awaited tick returns
  // only because deleting the task ends its run.
  const { id } = await addTask('endless', '0 * * * *', waitFor(hasBegun, join(taskRoot, 'never')));
  const tick = createScheduler().tick();
  await expect.poll(() => existsSync(hasBegun)).toBe(true);
  await store.deleteTask(id);
  await tick;
  expect(notifications.getNotifications()).toEqual([]);
});

test('a clock that is set back silences no task', async () => {
  await addTask('news');
  const { tick } = createScheduler();
  await tick();
  // The minute noted in memory now lies ahead, so the next tick starts nothing but forgets it. One
  // minute later the task runs again, since stored times that lie ahead do not count either.
  await clock.advance(-60 * MINUTE_MS);
  await tick();
  await clock.advance(MINUTE_MS);
  await tick();
  expect(await countRuns()).toEqual({ news: 2 });
});

test('without the permission nothing starts, and nothing is left behind once it is withdrawn', async () => {
  await addTask('news');
  isAllowed = false;
  const { tick, ensureScheduledTasksScheduler } = createScheduler();
  expect(ensureScheduledTasksScheduler()).toEqual({ started: false });
  await tick();
  expect([await countRuns(), notifications.getNotifications()]).toEqual([{ news: 0 }, []]);
  // A refused start leaves no mark, so the same scheduler can start its timers as soon as the
  // permission is there.
  isAllowed = true;
  expect(ensureScheduledTasksScheduler()).toEqual({ started: true });
  expect(ensureScheduledTasksScheduler()).toEqual({ started: true, alreadyRunning: true });
});

test('a run that a full disk does not record is told all the same', async () => {
  await addTask('News', '* * * * *', "throw new Error('no news')");
  // Both writes to the store may fail now, before and after the run. Neither stops the
  // notification, which carries the script's error followed by the reason for the loss.
  const makeRoom = await fillDisk();
  await createScheduler().tick();
  makeRoom();
  expect(await countRuns()).toEqual({ News: 0 });
  expect(notifications.getNotifications()).toMatchObject([
    { title: 'Scheduled Task Failed: News', message: expect.stringMatching(/^no news.*The disk is full/) },
  ]);
});

// In the first case the line break and spaces become one space, and the text is cut after 120
// characters: `a`, the space and 118 times `b`, then the ellipsis. Errors are cut at 200 without
// one. Code that returns nothing gets the fallback sentence.
test.each([
  {
    code: "return 'a\\n ' + 'b'.repeat(300)",
    title: 'Scheduled Task Complete: News',
    message: `a ${'b'.repeat(118)}…`,
  },
  { code: '', title: 'Scheduled Task Complete: News', message: 'Scheduled task "News" finished' },
  {
    code: "throw new Error('x'.repeat(500))",
    title: 'Scheduled Task Failed: News',
    message: 'x'.repeat(200),
  },
])('the user reads "$title"', async ({ code, title, message }) => {
  await addTask('News', '* * * * *', code);
  await createScheduler().tick();
  expect(notifications.getNotifications()).toMatchObject([{ title, message, targetView: 'scheduledTasks' }]);
});
