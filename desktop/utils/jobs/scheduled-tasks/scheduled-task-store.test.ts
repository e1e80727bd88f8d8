/*
 * Runs the store against a real file in a new temporary folder for each test. Several stores are
 * opened over the same folder, so what one sees of another's changes has to come through that
 * file. The folder and the user's switch are variables that the store asks for at each use, which
 * lets a test change them midway without opening it again.
 */
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import type { TaskRunEntry } from '#shared/plans/scheduled-tasks.js';
import { createScheduledTaskStore } from './scheduled-task-store.js';

const clock = createTestClock();
let profileDir: string;
let isAllowed: boolean;
let store: ReturnType<typeof openStore>;

const openStore = () =>
  createScheduledTaskStore({
    getProfileRoot: () => profileDir,
    settingsManager: { getSettings: () => ({ scheduledTasksExecutionEnabled: isAllowed }) as never },
    clock,
  });

beforeEach(async () => {
  profileDir = await mkdtemp(join(tmpdir(), 'tasks-'));
  isAllowed = true;
  store = openStore();
});
afterEach(() => rm(profileDir, { recursive: true }));

test('a task keeps what it is given, and runs only where both switches are on', async () => {
  const task = await store.createTask({ name: 'n'.repeat(250), code: 'return 1' });
  expect(task).toMatchObject({
    id: expect.stringMatching(/^task_[a-z0-9]+_[a-z0-9]{5}$/),
    name: 'n'.repeat(200),
    description: '',
    schedule: '0 6 * * *',
    enabled: false,
    lastRunAt: null,
    runHistory: [],
  });
  // The later time must show in `updatedAt`; ISO texts sort in order of time, so they can be
  // compared as they are.
  await clock.advance(1000);
  // A null name reads as empty and falls back to the default. `id` and `createdAt` are not among
  // the fields that `updateTask` picks, so they change nothing.
  const changes = { name: null, enabled: true, id: 'other', createdAt: 'never' };
  const changed = await store.updateTask(task.id, changes);
  expect(changed).toMatchObject({
    id: task.id,
    name: 'Untitled task',
    code: 'return 1',
    createdAt: task.createdAt,
    effectiveEnabled: true,
  });
  expect(changed!.updatedAt > task.updatedAt).toBe(true);
  isAllowed = false;
  expect(await openStore().listTasks()).toMatchObject([
    { enabled: true, effectiveEnabled: false, executionDisabled: true },
  ]);
  // Whether a task may run is worked out at each read and must not reach the disk, where it would
  // go stale once the switch is turned.
  expect(await readFile(join(profileDir, 'scheduled-tasks.json'), 'utf8')).not.toContain('effective');
});

test('the last 20 runs are kept, also of two that end at once', async () => {
  const { id } = await store.createTask({ name: 'Weather' });
  const runs = Array.from({ length: 21 }, (_, index) => ({
    runId: `run_${index}`,
    startedAt: `${index}`,
    status: 'success',
    durationMs: 5,
    outputPreview: '',
  })) as unknown as TaskRunEntry[];
  // Each run goes through a store of its own, so the updates must queue across stores: if two read
  // the same state, one run would be lost. Of the 21, `run_0` drops out.
  await Promise.all(runs.map((run) => openStore().appendRunHistory(id, run)));
  const task = await store.getTask(id);
  expect(task?.runHistory.map(({ runId }) => runId)).toEqual(
    runs
      .map(({ runId }) => runId)
      .reverse()
      .slice(0, 20),
  );
  expect(task).toMatchObject({ lastRunAt: '20', lastRunStatus: 'success', lastRunOutputPreview: null });
});

test('what cannot be stored is not called done', async () => {
  for (let count = 0; count < 50; count += 1) await store.createTask({});
  await expect(store.createTask({})).rejects.toThrow('scheduled-task limit reached (50)');
  const [first, second] = await store.listTasks();
  // The second deletion finds the task gone and answers false instead of throwing.
  expect(await Promise.all([store.deleteTask(first!.id), store.deleteTask(first!.id)])).toEqual([
    true,
    false,
  ]);
  expect(await store.updateTask(first!.id, { enabled: true })).toBeNull();
  const profile = profileDir;
  // The profile folder is now a path to a file, so nothing can be written beneath it and
  // `createTask` has to reject.
  profileDir = join(profile, 'scheduled-tasks.json');
  await expect(store.createTask({})).rejects.toThrow();
  profileDir = profile;
  expect(await store.getTask(second!.id)).toEqual(second);
});

test('a damaged file is set aside before another takes its place', async () => {
  // Cut off in the middle of the list, so it cannot be parsed as JSON.
  await writeFile(join(profileDir, 'scheduled-tasks.json'), '{"tasks": [');
  await store.createTask({});
  expect(await readdir(profileDir)).toContainEqual(expect.stringMatching(/^scheduled-tasks\.json\.damaged-/));
});
