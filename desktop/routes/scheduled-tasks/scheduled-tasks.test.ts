/*
 * Tests the scheduled task routes over HTTP, from creating a task to publishing its output. One
 * server serves the whole file, while the settings, the profile folder and the list of shown paths
 * are variables that its services read or fill. Before each test execution is turned off and a new
 * profile folder is chosen, so no test sees another's tasks. Helpers create tasks through the API
 * but write output files straight to the disk, where their times can be set.
 */
import { access, mkdir, mkdtemp, rm, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
import { createTestErrands } from '../../utils/jobs/errands/test-errands.js';
import { createScheduledTasksRoutes } from './index.js';

// Profiles may lie in a hidden folder.
const folder = await mkdtemp(join(tmpdir(), '.tasks-'));
afterAll(() => rm(folder, { recursive: true }));

/**
 * The settings manager hands out this very object, so a test can flip the switch by assignment as
 * well as through the route.
 */
const settings = { scheduledTasksExecutionEnabled: false };
/**
 * Read by getProfileDir at each call; assigning a new path moves the running server to another
 * profile.
 */
let profileDir: string;
let profiles = 0;
/**
 * Stands in for the desktop: what would be opened is noted here. It is not emptied between tests,
 * so the exact comparison in the last test holds only while no other test reveals anything.
 */
const shown: string[] = [];
const api = await startTestServer(
  createScheduledTasksRoutes({
    debugLog: () => {},
    errands: createTestErrands(),
    settingsManager: {
      getSettings: () => settings,
      saveSettings: (changes: object) => Object.assign(settings, changes),
    } as never,
    activeProfileId: 'ann',
    KESTRELBAY_ROOT: folder,
    getProfileDir: () => profileDir,
    writeMemo: () => Promise.reject(new Error('No model')),
    revealPath: async (path) => void shown.push(`file ${path}`),
    openFolder: async (path) => void shown.push(`folder ${path}`),
  }),
);

beforeEach(() => {
  settings.scheduledTasksExecutionEnabled = false;
  // Only the name is new; the folder does not exist yet, so a test that writes into it directly
  // must create it.
  profiles += 1;
  profileDir = join(folder, `profile-${profiles}`);
});

/**
 * Valid as it stands, so a test that overrides one field fails for that field alone.
 */
const TASK = { name: 'Weather', code: '', schedule: '0 6 * * *' };

async function createTask(fields: object = {}): Promise<string> {
  const { body } = await api.post('/scheduled-tasks', { ...TASK, ...fields });
  return body.task.id;
}

/**
 * Gives the files rising times in the order of their keys, 1000 seconds, then 1001 and so on, so
 * that "newest" does not depend on how fast the disk is.
 */
async function writeOutput(taskId: string, files: Record<string, string>): Promise<string> {
  const output = join(profileDir, 'scheduled-tasks-output', taskId, 'output');
  for (const [index, [name, content]] of Object.entries(files).entries()) {
    // A name may contain a subfolder, such as "old/a.txt".
    await mkdir(dirname(join(output, name)), { recursive: true });
    await writeFile(join(output, name), content);
    await utimes(join(output, name), 1000 + index, 1000 + index);
  }
  return output;
}

test('a task is written, changed and deleted', async () => {
  // The 1 is turned into true, as the answer below shows.
  const id = await createTask({ exposeHttp: 1 });
  // Enabled alone is not enough: while execution is off, effectiveEnabled stays false.
  const { body } = await api.patch(`/scheduled-tasks/${id}`, { enabled: true });
  expect(body.task).toMatchObject({
    scheduleDescription: 'Daily at 06:00',
    enabled: true,
    effectiveEnabled: false,
    executionDisabled: true,
    exposeHttp: true,
  });
  // Exact equality also shows that the list adds no missedAt here.
  expect((await api.get('/scheduled-tasks')).body).toEqual({ tasks: [body.task], max: 50 });
  expect((await api.get(`/scheduled-tasks/${id}`)).body.task.runHistory).toEqual([]);
  // The null counts as a given schedule, so the whole change is refused, name included.
  const refused = await api.patch(`/scheduled-tasks/${id}`, { schedule: null, name: 'Other' });
  expect(refused).toEqual({
    status: 400,
    body: { error: 'invalid schedule: cron expression must be a string' },
  });
  // The route checks only the schedule of a change; this refusal comes from the store.
  const odd = await api.patch(`/scheduled-tasks/${id}`, { code: { text: 'return 2' } });
  expect(odd).toEqual({ status: 400, body: { error: 'code must be a text' } });
  // A number is stored as text, and the code is still the first one, so the refused object left no
  // trace.
  const named = await api.patch(`/scheduled-tasks/${id}`, { name: 2027 });
  expect(named.body.task).toMatchObject({ name: '2027', code: TASK.code });
  expect((await api.delete(`/scheduled-tasks/${id}`)).body).toEqual({ success: true });
  expect(await api.delete(`/scheduled-tasks/${id}`)).toEqual({
    status: 404,
    body: { error: 'task not found' },
  });
});

// JSON leaves out undefined fields, so these cases stand for a body in which the field is missing.
test.each([
  [{ name: '' }, 'name is required'],
  [{ code: undefined }, 'code is required'],
  [{ schedule: undefined }, 'invalid schedule: cron expression must be a string'],
  [{ schedule: '0 6 * *' }, 'invalid schedule: cron expression must have 5 fields'],
])('no task is made with %j', async (fields, message) => {
  expect(await api.post('/scheduled-tasks', { ...TASK, ...fields })).toEqual({
    status: 400,
    body: { error: expect.stringContaining(message) },
  });
});

test('a missed run is told until the task runs, and none before the user allowed it to', async () => {
  // Written to disk by hand because the API could not make a task last changed in 2020, which a
  // daily schedule has long since passed.
  const task = { id: 'task_1', name: 'Post', schedule: '0 0 * * *', enabled: true, updatedAt: '2020-01-01' };
  await mkdir(profileDir);
  await writeFile(join(profileDir, 'scheduled-tasks.json'), JSON.stringify({ version: 1, tasks: [task] }));
  const isMissed = async () => 'missedAt' in (await api.get('/scheduled-tasks')).body.tasks[0];
  settings.scheduledTasksExecutionEnabled = true;
  expect(await isMissed()).toBe(true);
  // Sending the same schedule and enabled state again must not make the missed run disappear.
  await api.patch('/scheduled-tasks/task_1', { name: 'Letter', schedule: task.schedule, enabled: true });
  expect(await isMissed()).toBe(true);
  // Turning execution off and on starts the count anew: runs from before the permission are not
  // missed.
  for (const enabled of [false, true]) await api.post('/scheduled-tasks-execution', { enabled });
  expect(await isMissed()).toBe(false);
});

test('a schedule is put into words', async () => {
  const check = async (schedule?: string) =>
    (await api.post('/scheduled-tasks/validate-cron', { schedule })).body;
  // Spaces around the expression do not matter.
  expect(await check(' 0 6 * * * ')).toEqual({ valid: true, description: 'Daily at 06:00' });
  // A bad expression is a regular answer here, not a 400, and a missing one counts as a single
  // field.
  expect(await check()).toEqual({ valid: false, error: expect.stringMatching(/got 1$/) });
});

test('a task runs by hand once the user allows it, and a failed one is not called done', async () => {
  const id = await createTask({
    exposeHttp: true,
    code: "return kestrelbay.write('a b.txt', 'hi').url",
  });
  expect(await api.post(`/scheduled-tasks/${id}/run`)).toEqual({
    status: 200,
    body: {
      code: 'V1_EXECUTION_DISABLED',
      disabled: true,
      error: 'Scheduled task execution is turned off. Turn it on under Tasks → Scheduled to run task code.',
    },
  });
  // Only a real true turns execution on; the text "true" leaves it off.
  expect((await api.post('/scheduled-tasks-execution', { enabled: 'true' })).body).toEqual({
    enabled: false,
  });
  expect((await api.post('/scheduled-tasks-execution', { enabled: true })).body).toEqual({ enabled: true });
  expect((await api.get('/scheduled-tasks-execution')).body).toEqual({ enabled: true });

  const { run } = (await api.post(`/scheduled-tasks/${id}/run`)).body;
  expect(run).toMatchObject({ status: 'success', triggeredBy: 'manual', outputPreview: 'hi' });
  expect((await api.get(`/scheduled-tasks/${id}`)).body.task).toMatchObject({
    lastRunStatus: 'success',
    runHistory: [run],
  });
  // Anybody may read what the task has published, at the address that it was given.
  const readFile = (writtenAt: string) =>
    api.get(`/scheduled-tasks/${id}/output-content/latest.txt?writtenAt=${writtenAt}`);
  // The last output file is latest.txt, which holds what the code returned: here the address of
  // the file it wrote, with the space as %20.
  const { writtenAt } = run.outputFiles.at(-1);
  const { content } = (await readFile(writtenAt)).body;
  expect(content).toBe(`${api.url}/api/scheduled-tasks/${id}/output/a%20b.txt`);
  expect(await (await fetch(content)).text()).toBe('hi');

  // The second run writes latest.txt again, so the time of the first run is now too old and gives
  // 410.
  await api.post(`/scheduled-tasks/${id}/run`);
  expect(await readFile(writtenAt)).toMatchObject({ status: 410 });
});

test.each([
  ['turns execution off', () => api.post('/scheduled-tasks-execution', { enabled: false })],
  ['deletes it', (id: string) => api.delete(`/scheduled-tasks/${id}`)],
])('a task that hangs ends when the user %s', async (_case, end) => {
  await api.post('/scheduled-tasks-execution', { enabled: true });
  // The loop never ends by itself; the file "begun" tells the test that the code is running.
  const id = await createTask({ code: "kestrelbay.write('begun', ''); while (true);" });
  // Not awaited yet, since the answer comes only once the run has ended.
  const run = api.post(`/scheduled-tasks/${id}/run`);
  // Without this wait the end could come before the task has started, and nothing hanging would be
  // tested.
  await vi.waitFor(() => access(join(profileDir, 'scheduled-tasks-output', id, 'output', 'begun')));
  await end(id);
  expect((await run).body.run).toMatchObject({
    status: 'error',
    error: expect.stringContaining('ended early'),
  });
});

test('the newest file is published, as a page without rights', async () => {
  const id = await createTask({ exposeHttp: true });
  // Plain fetch is used because the headers and the raw text matter here.
  const latest = `${api.url}/api/scheduled-tasks/${id}/output/latest`;
  expect(await (await fetch(latest)).json()).toEqual({
    error: 'no output yet — run the task at least once',
  });
  // The times rise to the right, so .hidden and old/a.txt are newer than index.html, yet
  // index.html must win: hidden files and subfolders are passed over.
  await writeOutput(id, { 'today.json': '{}', 'index.html': '<p>Sun</p>', '.hidden': '', 'old/a.txt': 'a' });
  const response = await fetch(latest);
  expect(await response.text()).toBe('<p>Sun</p>');
  expect(response.headers.get('content-type')).toMatch('text/html');
  // The lookahead fails if allow-same-origin appears anywhere in the policy, which would give the
  // page this server's origin.
  expect(response.headers.get('content-security-policy')).toMatch(/^sandbox (?!.*allow-same-origin)/);
  // What "latest" passes over in a subfolder can still be fetched by its name.
  expect(await (await fetch(latest.replace('latest', 'old%2Fa.txt'))).text()).toBe('a');

  await api.patch(`/scheduled-tasks/${id}`, { exposeHttp: false });
  expect(await (await fetch(latest)).json()).toEqual({
    error: 'output not exposed (toggle exposeHttp on the task)',
  });
});

test('the user reads the beginning of a file, and finds it on the disk', async () => {
  const id = await createTask();
  const reveal = (filename?: string) => api.post(`/scheduled-tasks/${id}/reveal-output`, { filename });
  expect(await reveal()).toEqual({ status: 404, body: { error: 'no output yet' } });
  // The é takes two bytes, so long.txt has 262,145, one above the limit, and the cut splits its
  // last letter. The other file meets the limit exactly.
  const output = await writeOutput(id, {
    'long.txt': `${'x'.repeat(262_143)}é`,
    'exact.txt': 'x'.repeat(262_144),
  });
  const read = async (name: string) => (await api.get(`/scheduled-tasks/${id}/output-content/${name}`)).body;
  expect(await read('long.txt')).toEqual({
    filename: 'long.txt',
    content: 'x'.repeat(262_143),
    bytes: 262_145,
    truncated: true,
  });
  expect(await read('exact.txt')).toMatchObject({ truncated: false });
  // Decoded, the name is "../x" and is refused as a name, whereas a proper name without a file
  // gives the other error.
  expect(await read('..%2Fx')).toEqual({ error: 'invalid filename' });
  expect(await read('gone.txt')).toEqual({ error: 'output file not found' });
  expect((await reveal('long.txt')).body).toEqual({ ok: true });
  await reveal();
  // The first call, refused for lack of output, has opened nothing.
  expect(shown).toEqual([`file ${join(output, 'long.txt')}`, `folder ${output}`]);
});
