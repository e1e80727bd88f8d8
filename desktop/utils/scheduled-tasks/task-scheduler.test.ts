import { beforeEach, expect, test } from 'vitest';
import { createTestClock } from '../../../src/backend/base/clock/clock.js';
import { createNotificationStore } from '../notifications/notification-store.js';
import type { ScheduledRun, ScheduledTask, ScheduledTasksModule } from './scheduled-task-types.js';
import { createTaskScheduler } from './task-scheduler.js';

const MINUTE_MS = 60_000;

let clock: ReturnType<typeof createTestClock>;
let notifications: ReturnType<typeof createNotificationStore>;
let isAllowed: boolean;
let storedTasks: ScheduledTask[];
let runs: string[];
/**
 * What running a task does. It is looked up at each call, so a test may replace it even while a
 * tick is under way.
 */
let run: (task: ScheduledTask) => Promise<Partial<ScheduledRun>>;

beforeEach(() => {
  clock = createTestClock();
  notifications = createNotificationStore({ clock });
  isAllowed = true;
  storedTasks = [{ id: 'news', name: 'News', enabled: true, schedule: 'every minute' }];
  runs = [];
  run = async () => ({ status: 'success', outputPreview: '' });
});

/**
 * The scheduler remembers the started minutes itself, so ticks that should know of each other must
 * come from one scheduler.
 */
function createScheduler() {
  const disabled = { code: 'V1_EXECUTION_DISABLED', disabled: true } as const;
  const tasks: ScheduledTasksModule = {
    createScheduledTaskStore: () => ({
      listTasks: async () => storedTasks,
      appendRunHistory: async (taskId) => void runs.push(taskId),
      genRunId: () => 'run_1',
    }),
    runScheduledTask: async ({ task, executionEnabled }) =>
      executionEnabled ? ((await run(task)) as ScheduledRun) : disabled,
    startScheduledTaskScheduler: ({ executionEnabled }) => (executionEnabled ? { started: true } : disabled),
    createTaskLLMHelpers: () => ({ localLLM: async () => '', llm: async () => '' }),
    parseCron(expression) {
      if (!['every minute', 'every hour'].includes(expression)) throw new Error('Not a schedule');
      return { expression };
    },
    // In minute 0 of an hour both schedules match; in the others only `every minute` does.
    matchesCron: (schedule, date) =>
      date.getMinutes() === 0 || 'every minute' === (schedule as { expression: string }).expression,
  };
  return createTaskScheduler({
    tasks,
    settingsManager: { getSettings: () => ({ scheduledTasksExecutionEnabled: isAllowed }) as never },
    notificationStore: notifications,
    getProfileRoot: () => '/profile',
    getPort: () => 8766,
    llmHelpers: tasks.createTaskLLMHelpers({} as never),
    debugLog: () => {},
    clock,
  });
}

test('a task runs once in its minute, however many ticks fall into it', async () => {
  storedTasks.push({ id: 'off', enabled: false, schedule: 'every minute' });
  // `parseCron` throws on this schedule. The task must count as not due, without ending the tick
  // for the others.
  storedTasks.push({ id: 'wrong', enabled: true, schedule: 'now and then' });
  const { tick } = createScheduler();
  await tick();
  await clock.advance(MINUTE_MS / 2);
  await tick();
  expect(runs).toEqual(['news']);
  await clock.advance(MINUTE_MS / 2);
  await tick();
  expect(runs).toEqual(['news', 'news']);
});

test.each([
  { schedule: 'every minute', count: 2 },
  { schedule: 'every hour', count: 1 },
])('a slow task does not make one run twice that is due $schedule', async ({ schedule, count }) => {
  // The slow task stands first, because a tick runs its tasks in order and so reaches `news` only
  // after the slow one has ended.
  storedTasks = [
    { ...storedTasks[0]!, id: 'slow' },
    { ...storedTasks[0]!, schedule },
  ];
  const finished = run;
  let finishSlow = () => {};
  const slowRun = new Promise<Partial<ScheduledRun>>((resolve) => {
    finishSlow = () => resolve({ status: 'success' });
  });
  // Only the first call hangs; it puts the quick `run` back for those that follow.
  run = () => {
    run = finished;
    return slowRun;
  };
  const { tick } = createScheduler();
  // Not awaited: this tick has read the time already and keeps it while the clock moves on. With
  // `every minute`, the second tick runs `news` for the first minute and the third for the next.
  // Once released, the first tick still asks for its old minute and must find it done, which
  // leaves two runs.
  const slowTick = tick();
  await clock.advance(MINUTE_MS / 2);
  await tick();
  await clock.advance(MINUTE_MS / 2);
  await tick();
  finishSlow();
  await slowTick;
  await tick();
  expect(runs.filter((id) => id === 'news')).toHaveLength(count);
});

test('a clock that is set back silences no task', async () => {
  const { tick } = createScheduler();
  await tick();
  // The noted minute now lies an hour ahead. This next tick runs nothing but drops that note, so
  // the task runs again a minute later. If the note stayed, the task would be silent until the
  // clock had caught up.
  await clock.advance(-60 * MINUTE_MS);
  await tick();
  await clock.advance(MINUTE_MS);
  await tick();
  expect(runs).toHaveLength(2);
});

test('without the permission nothing starts, and nothing is left behind once it is withdrawn', async () => {
  isAllowed = false;
  const { tick, ensureScheduledTasksScheduler } = createScheduler();
  expect(ensureScheduledTasksScheduler()).toEqual({ started: false });
  // Called directly, as by a timer still running after the permission has gone: the refused run
  // leaves neither history nor notification.
  await tick();
  expect([runs, notifications.getNotifications()]).toEqual([[], []]);
  isAllowed = true;
  expect(ensureScheduledTasksScheduler()).toEqual({ started: true });
  // A second request reports the running scheduler and does not start another.
  expect(ensureScheduledTasksScheduler()).toEqual({ started: true, alreadyRunning: true });
});

// A preview has its white space collapsed and is cut to 120 characters plus an ellipsis: `a`, a
// space and 118 times `b`. An error text is cut to 200 characters without one. Where the text is
// null, a sentence with the task's name takes its place.
test.each([
  {
    result: { status: 'success', outputPreview: `a\n ${'b'.repeat(300)}` },
    title: 'Scheduled Task Complete: News',
    message: `a ${'b'.repeat(118)}…`,
  },
  {
    result: { status: 'success', outputPreview: null },
    title: 'Scheduled Task Complete: News',
    message: 'Scheduled task "News" finished',
  },
  {
    result: { status: 'error', error: 'x'.repeat(500) },
    title: 'Scheduled Task Failed: News',
    message: 'x'.repeat(200),
  },
  {
    result: { status: 'timeout', error: null },
    title: 'Scheduled Task Failed: News',
    message: 'Scheduled task "News" ended with status timeout',
  },
] as const)('the user reads "$title"', async ({ result, title, message }) => {
  run = async () => result;
  await createScheduler().tick();
  expect(notifications.getNotifications()).toMatchObject([{ title, message, targetView: 'scheduledTasks' }]);
});
