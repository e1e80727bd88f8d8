/*
 * Tests the job routes over HTTP against a real registry, history file and notification store. Job
 * bodies are replaced by promises that a test ends itself through `runs`, and time moves with a
 * test clock, so overlaps and timeouts can be staged exactly. Registry, history and clock are
 * shared by the tests and not reset, so entries and elapsed days carry over from one to the next.
 * The last test builds the full router instead and imitates restarts by building it again over the
 * same folder.
 */
import { appendFile, mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Router } from 'express';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { createTestStore } from '#store/test-store.js';
import { startTestServer } from '../../server/test-server.js';
import { createTestErrands } from '../../utils/jobs/errands/test-errands.js';
import { createNotificationStore } from '../../utils/jobs/notifications/notification-store.js';
import { createInternalJobs, type JobReport, type JobRun } from '../../utils/jobs/registry/internal-jobs.js';
import { createJobHelpers } from '../../utils/jobs/registry/job-helpers.js';
import { createJobHistory } from '../../utils/jobs/registry/job-history.js';
import { createJobRegistry } from '../../utils/jobs/registry/job-registry.js';
import { createOwnRecords } from '../../utils/system/profiles/own-records.js';
import { createWindowTopics } from '../../utils/system/window-topics/window-topics.js';
import { createJobRoutes } from './index.js';
import { createJobListRoutes } from './job-list.js';
import { createSingleJobRoutes } from './single-job.js';

const stores = createTestStore();
const logsDir = await mkdtemp(join(tmpdir(), 'jobs-'));
afterAll(() => rm(logsDir, { recursive: true }));
const historyPath = join(logsDir, 'job-history.jsonl');

const clock = createTestClock();
const profile = { activeProfileId: 'tester', KESTRELBAY_ROOT: logsDir };
const history = createJobHistory({ path: historyPath, ownRecords: createOwnRecords(profile), clock });
const registry = createJobRegistry({ history, debugLog: () => {}, clock });
const notifications = createNotificationStore({ clock });
const windowTopics = createWindowTopics();
/**
 * Made without a callback for imports, so no notes of unfinished ones are written until the last
 * test.
 */
const jobHelpers = createJobHelpers(registry);

/** The work under way. Each goes on until the test ends it. */
let runs: { run: JobRun; finish(report: JobReport): void; fail(error: unknown): void }[];
beforeEach(() => {
  // Drops the handles of the previous test but does not end its work. A test that leaves a body
  // pending has to settle it itself.
  runs = [];
});
/**
 * The promise's own resolve and reject are stored as `finish` and `fail`. The length of `runs`
 * thus tells how many bodies have really begun.
 */
const work = (run: JobRun) => new Promise<JobReport>((finish, fail) => void runs.push({ run, finish, fail }));

/**
 * Both types share the same body, as the tests are about the registry's handling and not about the
 * work.
 */
const bodies = { 'embed-index': work, 'dream-cycle': work };
const { startJob } = createInternalJobs({ registry, history, bodies, notifications, clock });
const api = await startTestServer(
  Router().use(
    createJobListRoutes({ registry, history, startJob }),
    createSingleJobRoutes({ registry, windowTopics, clock }),
  ),
);

const start = async (type: string, options?: object) =>
  (await api.post('/jobs/start', { type, options })).body.job;
const act = (id: string, action: string) => api.post(`/jobs/${id}/${action}`);
const read = async (id: string) => (await api.get(`/jobs/${id}`)).body.job;
const readHistory = async (query = '') => (await api.get(`/jobs/history${query}`)).body;

/** The text of a job's stream so far. */
async function watch(id: string) {
  const abort = new AbortController();
  const response = await api.request(`/jobs/${id}/stream`, { signal: abort.signal });
  const stream = { response, text: '', close: () => abort.abort() };
  const decoder = new TextDecoder();
  // Reads on in the background while the test goes on and looks at `stream.text`. Closing aborts
  // the request, which makes this loop reject; the empty catch takes that up.
  void (async () => {
    // The decoder is told that more follows, so a character split between two chunks is put
    // together rather than garbled.
    for await (const chunk of response.body!) stream.text += decoder.decode(chunk, { stream: true });
  })().catch(() => {});
  return stream;
}

test('a run beside a cancelled one begins only when that has really ended', async () => {
  const first = await start('embed-index');
  expect((await act(first.id, 'cancel')).body).toMatchObject({ ok: true, job: { status: 'cancelling' } });
  // Cancelling has just raised the signal. The body is still pending, which is why the job is
  // `cancelling` and not yet `cancelled`.
  expect(runs[0]!.run.signal.aborted).toBe(true);

  const second = await start('embed-index');
  expect(second).toMatchObject({ status: 'running', progress: 0 });
  expect(second.id).not.toBe(first.id);
  // A further start joins the job that is waiting its turn instead of queueing another.
  expect((await start('embed-index')).id).toBe(second.id);
  // The second job is still waiting for the first, so its cancellation needs no body to stop. It
  // ends at once, and `runs` stays at one.
  await act(second.id, 'cancel');
  const third = await start('embed-index');
  await vi.waitFor(async () => expect(await read(second.id)).toMatchObject({ status: 'cancelled' }));
  expect(runs).toHaveLength(1);

  // Paused while still waiting, so that the end of the first run must not set it going.
  await act(third.id, 'pause');
  // An error after a cancellation is the body's way of stopping: the job ends as `cancelled` with
  // no error, not as `failed`.
  runs[0]!.fail(new Error('stopped'));
  await vi.waitFor(async () => {
    expect(await read(first.id)).toMatchObject({ status: 'cancelled', error: null });
  });
  // Real time, not the test clock: it gives the paused job a chance to begin wrongly before the
  // count is checked again.
  await new Promise((resolve) => setTimeout(resolve, 250));
  expect(runs).toHaveLength(1);
  await act(third.id, 'resume');
  await vi.waitFor(() => expect(runs).toHaveLength(2));
  runs[1]!.finish({ message: 'All done', result: { count: 3 } });
  await vi.waitFor(async () => {
    expect(await read(third.id)).toMatchObject({ status: 'completed', progress: 100, result: { count: 3 } });
  });
  // The array has to match in length too, so this also shows that the two cancelled jobs raised no
  // notice.
  expect(notifications.getNotifications()).toMatchObject([
    { type: 'job_completed', title: 'Embedding Complete', message: 'All done', targetView: 'tasks' },
  ]);
});

test('a paused run stands still, is joined by a new start, and can still be cancelled', async () => {
  const { id } = await start('dream-cycle');
  await act(id, 'pause');
  const passed = vi.fn();
  const { run, fail } = runs[0]!;
  // Left pending on purpose. The checkpoint is what holds a body during a pause, and `passed`
  // records when it lets go.
  void run.checkpoint().then(passed);
  expect(await start('dream-cycle')).toMatchObject({ id, status: 'paused' });
  expect(passed).not.toHaveBeenCalled();
  await act(id, 'resume');
  await vi.waitFor(() => expect(passed).toHaveBeenCalled());

  await act(id, 'pause');
  const held = run.checkpoint();
  // The expectation is attached before the cancellation is sent, so the rejection of `held`
  // already has a handler when it comes.
  await Promise.all([expect(held).rejects.toThrow('aborted'), act(id, 'cancel')]);
  // Passes the checkpoint's error on to the body's promise, as a body would that simply let it
  // through. Without this the job would stay `cancelling`.
  await held.catch(fail);
  await vi.waitFor(async () => expect(await read(id)).toMatchObject({ status: 'cancelled' }));
});

test('a rebuild takes the place of an ordinary run, but gives up on one that does not stop', async () => {
  const ordinary = await start('embed-index');
  const rebuild = await start('embed-index', { force: true });
  // With `force` the start does not join the ordinary run but cancels it and waits. A second
  // forced start then joins the waiting rebuild.
  expect(rebuild.id).not.toBe(ordinary.id);
  expect(await read(ordinary.id)).toMatchObject({ status: 'cancelling' });
  expect((await start('embed-index', { force: true })).id).toBe(rebuild.id);

  // The ordinary body is left pending through the whole time allowed, which the test clock passes
  // without real waiting.
  await clock.advance(30_000);
  await vi.waitFor(async () => expect(await read(rebuild.id)).toMatchObject({ status: 'failed' }));
  const { error, logs } = await read(rebuild.id);
  expect(error).toMatch(/^Force re-embed aborted: a prior embedding run did not stop within 30s\./);
  expect(logs).toMatchObject([{ message: error }]);
  expect(notifications.getNotifications()[0]).toMatchObject({ title: 'Embedding Failed', message: error });
  // Still one body: the rebuild failed without having begun beside the old run.
  expect(runs).toHaveLength(1);
  // Lets the old run end at last. The next test starts the same type and would otherwise find it
  // in the way.
  runs[0]!.fail(new Error('stopped'));
});

test('a failure that lasts is told once, however often the memories are to be embedded', async () => {
  // Collects the ids of the notices. The repeated error keeps its notice, so the size goes 1, 1
  // and then 2 when the message changes.
  const told = new Set<string>();
  for (const [error, count] of [
    ['No network', 1],
    ['No network', 1],
    ['The disk is full', 2],
  ] as const) {
    const { id } = await start('embed-index');
    // Taken out of the list, so that the next round finds its own run in first place.
    runs.shift()!.fail(new Error(error));
    await vi.waitFor(async () => expect(await read(id)).toMatchObject({ status: 'failed', error }));
    const [notice] = notifications.getNotifications();
    expect(notice!.message).toBe(error);
    // `add` returns the set itself, so the size is read after the id has gone in.
    expect(told.add(notice!.id).size).toBe(count);
  }
});

test('a stray error is noted in the log of a job, which may complete all the same', async () => {
  const listeners = process.listeners('unhandledRejection');
  const { id } = await start('dream-cycle');
  // Listeners are appended, so what follows the earlier ones is the one that the job has just
  // added.
  const [added] = process.listeners('unhandledRejection').slice(listeners.length);
  // Only to this one, since the test runner listens as well.
  added!(new Error('stray'), Promise.resolve());
  runs[0]!.finish({ message: 'Done' });
  await vi.waitFor(async () => expect(await read(id)).toMatchObject({ status: 'completed', error: null }));
  expect((await read(id)).logs).toMatchObject([
    { message: expect.stringMatching(/^💥 unhandledRejection during job: Error: stray\n/) },
  ]);
  // The job's listener must go when the job ends, or listeners would pile up with every run.
  expect(process.listeners('unhandledRejection')).toEqual(listeners);
});

test('a job that has ended takes no more wishes, and its end stands', async () => {
  const job = jobHelpers.startExternalJob('import-claude', { file: 'a.zip' });
  // The completion below has to replace this: the history entry shows progress 100, not 49.6 or
  // 50.
  jobHelpers.setJobProgress(job, 49.6, '1/2');
  await act(job.id, 'cancel');
  // An external job has no body here to stop. Cancelling leaves a flag for the feature that runs
  // it, which may still complete the work, as happens next.
  expect(job.cancelRequested).toBe(true);
  jobHelpers.completeExternalJob(job, { imported: 1 });
  // Comes after the completion and must change nothing, so neither the status nor the error of the
  // ended job may move.
  jobHelpers.failExternalJob(job, new Error('The answer could not be sent'));
  // A deep copy, since `job` is the live object and would otherwise be compared with itself.
  const before = structuredClone(job);
  for (const action of ['pause', 'resume', 'cancel']) {
    expect(await act(job.id, action)).toEqual({
      status: 409,
      body: { error: 'The job has already ended' },
    });
  }
  expect(job).toEqual(before);
  const { entries } = await readHistory();
  // Exactly one entry may carry this id, so the late failure wrote none. The duration is 0 because
  // the test clock has not moved.
  expect(entries.filter(({ id }: { id: string }) => id === job.id)).toEqual([
    {
      id: job.id,
      type: 'import-claude',
      status: 'completed',
      external: true,
      createdAt: job.createdAt,
      finishedAt: new Date(clock.now()).toISOString(),
      durationMs: 0,
      progress: 100,
      result: { imported: 1 },
      error: null,
      lastLog: 'Completed',
      options: { file: 'a.zip' },
    },
  ]);
});

test('a window that opens late sees the last lines of a job, then what happens to it', async () => {
  const job = jobHelpers.startExternalJob('import-gemini');
  for (let line = 1; line <= 2500; line += 1) jobHelpers.setJobProgress(job, line / 50, `line ${line}`);
  expect(job.logs).toHaveLength(2000);
  const stream = await watch(job.id);
  expect(stream.response.headers.get('content-type')).toContain('text/event-stream');
  await vi.waitFor(() => expect(stream.text).toContain('"line 2500"'));
  // A new follower gets the status first and then the last 200 lines: 2500 - 200 + 1 = 2301 is the
  // first of them.
  expect(stream.text).toMatch(
    /^data: {"type":"status","status":"running","progress":50}\n\ndata: {"type":"log","message":"line 2301"}\n\n/,
  );
  // Emptied so that the exact comparison below covers just what arrives from here on.
  stream.text = '';
  // Long enough for two pings, which are comment lines in the event stream and carry no data.
  await clock.advance(30_000);
  jobHelpers.setJobProgress(job, 75);
  // A failure sends its log line before the closing event, and progress stays at 75 instead of
  // jumping to 100.
  jobHelpers.failExternalJob(job, 'no space left');
  const failure = '"status":"failed","progress":75,"result":null,"error":"no space left"';
  await vi.waitFor(() => {
    expect(stream.text).toBe(
      ': ping\n\n: ping\n\n' +
        'data: {"type":"status","status":"running","progress":75}\n\n' +
        'data: {"type":"log","message":"Failed: no space left","progress":75}\n\n' +
        `data: {"type":"done",${failure}}\n\n`,
    );
  });
  stream.close();
});

test('a window that comes back hears all of a job anew, also its end', () => {
  const job = jobHelpers.startExternalJob('import-grok');
  jobHelpers.setJobProgress(job, 10, 'page 1');
  const heard: unknown[] = [];
  // Following replays what has happened before anything new is heard. Replayed lines carry no
  // progress of their own; the later live line does.
  const leave = windowTopics.follow(`jobs/${job.id}`, (event) => void heard.push(event));
  jobHelpers.setJobProgress(job, 20, 'page 2');
  // The completion falls in the gap after this, so the second follower can learn of it through the
  // replay alone.
  leave();
  jobHelpers.completeExternalJob(job, { imported: 2 });
  // `splice(0)` hands over what was heard and empties the list for the second round.
  expect(heard.splice(0)).toEqual([
    { type: 'status', status: 'running', progress: 10 },
    { type: 'log', message: 'page 1' },
    { type: 'log', message: 'page 2', progress: 20 },
  ]);
  windowTopics.follow(`jobs/${job.id}`, (event) => void heard.push(event));
  expect(heard).toEqual([
    { type: 'status', status: 'completed', progress: 100 },
    ...['page 1', 'page 2', 'Completed'].map((message) => ({ type: 'log', message })),
    { type: 'done', status: 'completed', progress: 100, result: { imported: 2 }, error: null },
  ]);
});

test('the history goes back as far as asked, past damaged lines', async () => {
  const job = jobHelpers.startExternalJob('import-cursor');
  // The job runs for five days, so its start lies outside a window of one day and its end inside
  // it.
  await clock.advance(5 * 24 * 60 * 60 * 1000);
  jobHelpers.completeExternalJob(job);
  await readHistory();
  // A line that is not valid JSON, which reading has to step over without losing its neighbours.
  await appendFile(historyPath, '{"id": "torn\n');
  const last = jobHelpers.startExternalJob('import-cursor');
  jobHelpers.failExternalJob(last, 'x'.repeat(300));
  // The -3 is raised to one day. Both jobs ended within it, and the later one comes first.
  const { entries } = await readHistory('?days=-3');
  expect(entries.map(({ id }: { id: string }) => id)).toEqual([last.id, job.id]);
  expect(entries[0].lastLog).toHaveLength(200);
  // Zero counts as no wish and gives the default of 7, while 100 is lowered to the limit of 30.
  expect((await readHistory('?days=0')).days).toBe(7);
  expect((await readHistory('?days=100')).days).toBe(30);
  // Seven days reach back past the five that were skipped, so entries of earlier tests appear
  // again.
  expect((await readHistory()).entries.length).toBeGreaterThan(2);
});

test('the history keeps no words of a memory, and nothing for longer than it is shown', async () => {
  // Has quotation marks inside and is long, so that masking has to go on to the last quotation
  // mark and cannot rely on the text being short.
  const memory = `My "dear" friend Ada${' owes my sister money'.repeat(20)}`;
  const finishedAt = new Date(clock.now()).toISOString();
  // Put into the file by hand, with a memory in its result, to show that words already stored are
  // removed as well.
  const old = { id: 'old', finishedAt, result: { samples: [memory] }, profileId: 'tester' };
  await appendFile(historyPath, `${JSON.stringify(old)}\n`);
  const end = async () => {
    const job = jobHelpers.startExternalJob('import-cursor');
    // Of this result the numbers are kept, also those nested in `kinds`; the text and the samples
    // are not.
    jobHelpers.completeExternalJob(job, { count: 3, memory, kinds: { note: 1 }, samples: [{ memory }] });
    const cancelled = registry.createJob('dream-cycle');
    registry.appendLog(cancelled, `Archived "${memory}"`);
    registry.endJob(cancelled, { status: 'cancelled' });
    return readHistory();
  };
  const { entries } = await end();
  expect(entries.slice(0, 3)).toMatchObject([
    { lastLog: 'Archived "…"' },
    { result: { count: 3, kinds: { note: 1 } } },
    { id: 'old' },
  ]);
  expect(await readFile(historyPath, 'utf8')).not.toContain('sister');
  const countEntries = async () => (await readFile(historyPath, 'utf8')).trim().split('\n').length;
  const count = await countEntries();
  // Makes the entries so far older than any history request can reach.
  await clock.advance(60 * 24 * 60 * 60 * 1000);
  await end();
  // The clock may be wrong. A day later it has shown that the time is over.
  expect(await countEntries()).toBe(count + 2);
  // Now the old entries go. Four are left: the two written after the sixty days and the two
  // written here.
  await clock.advance(24 * 60 * 60 * 1000);
  await end();
  expect(await countEntries()).toBe(4);
});

test('what cannot be done is refused', async () => {
  // A name that every plain object inherits. Looking it up carelessly among the job bodies would
  // find a function, so it must count as unknown.
  const job = await start('constructor');
  expect(job).toMatchObject({ status: 'failed', error: 'Unknown job type: constructor' });
  expect((await readFile(historyPath, 'utf8')).includes(job.id)).toBe(false);
  // Compared exactly, so a further field in the list would fail here.
  expect((await api.get('/jobs')).body.jobs.at(-1)).toEqual({
    id: job.id,
    type: 'constructor',
    status: 'failed',
    progress: 0,
    createdAt: job.createdAt,
  });
  expect(await api.post('/jobs/start', {})).toEqual({ status: 400, body: { error: 'type required' } });
  for (const path of ['/jobs/job_0', '/jobs/job_0/stream']) {
    expect(await api.get(path)).toEqual({ status: 404, body: { error: 'not found' } });
  }
  expect(await act('job_0', 'pause')).toEqual({ status: 404, body: { error: 'not found' } });
  // This job has already failed, yet the answer is 400 and not 409: the action is checked before
  // the state. `toString` is again an inherited name.
  expect(await act(job.id, 'toString')).toEqual({ status: 400, body: { error: 'unknown action' } });
});

test('the server lends the job list to other features, and links two memories by hand', async () => {
  const { memory: memoryManager, basePath: memoryPath } = await stores.open();
  // Each call stands for a new start of the application: fresh registry and helpers, but the same
  // folder and the same notification store.
  const createRoutes = () =>
    createJobRoutes({
      debugLog: () => {},
      debugLogPath: join(logsDir, 'debug.log'),
      getProfileDir: () => logsDir,
      clock,
      windowTopics: createWindowTopics(),
      errands: createTestErrands(),
      reloadAnswers() {},
      memoryManager,
      resolvedPaths: { memoryPath, projectsPath: '', codebasePath: '' },
      ...profile,
      notificationStore: notifications,
      // Only nights ask for them.
      desktopApp: {} as never,
      notebookManager: {} as never,
      settingsManager: {} as never,
      writeMemo: {} as never,
    });
  const router = createRoutes();
  const server = await startTestServer(router);
  const job = router.jobHelpers.startExternalJob('import-openai', { directoryPath: '/home/ada/export.zip' });
  expect((await server.get('/jobs')).body.jobs).toMatchObject([{ id: job.id, status: 'running' }]);
  router.jobHelpers.completeExternalJob(job);
  // The path of the folder is not kept in the history, unlike the plain file name in an earlier
  // test.
  expect((await server.get('/jobs/history')).body.entries).toMatchObject([{ id: job.id, options: {} }]);

  const unfinished = join(logsDir, 'unfinished', 'imports');
  await vi.waitFor(async () => expect(await readdir(unfinished)).toEqual([]));
  // This one does not end before the application does.
  router.jobHelpers.startExternalJob('import-grok', { file: 'grok.zip' });
  const tellAtStart = async () => {
    // A single note, and not the file that it is still being written to.
    await vi.waitFor(async () => expect((await readdir(unfinished)).join()).toMatch(/^[\w-]+\.json$/));
    // No notice outlives the application.
    for (const { id } of notifications.getNotifications()) notifications.removeById(id);
    // The next start, which has to find the note on disk and raise the notice from it.
    const { jobHelpers } = createRoutes();
    await vi.waitFor(() =>
      expect(notifications.getNotifications()).toMatchObject([
        { title: 'Grok Import Not Finished', message: expect.stringContaining('“grok.zip”') },
      ]),
    );
    return jobHelpers;
  };
  await tellAtStart();
  // Every round first checks that the notice is still raised at a start, and so proves that the
  // round before did not settle it.
  const importAgain = async (file: string, end?: object) => {
    const helpers = await tellAtStart();
    helpers.completeExternalJob(helpers.startExternalJob('import-grok', { file }), end);
  };
  // Neither another file nor a cancelled import settles the note. The completed import of the same
  // file does, and takes notice and note away.
  await importAgain('other.zip');
  await importAgain('grok.zip', { cancelled: true });
  await importAgain('grok.zip');
  expect(notifications.getNotifications()).toEqual([]);
  await vi.waitFor(async () => expect(await readdir(unfinished)).toEqual([]));

  router.jobHelpers.startExternalJob('import-grok', { file: 'grok.zip' });
  await tellAtStart();
  // Clearing the notices counts as having seen them: the note goes too, so a later start would not
  // tell of it again.
  notifications.clearAll();
  await vi.waitFor(async () => expect(await readdir(unfinished)).toEqual([]));

  // Without the model's files, and without the script that downloads them, as in every test.
  const embedding = (await server.post('/jobs/embed-index', { continuous: false })).body.job;
  expect(router.jobHelpers.startJob('embed-index').id).toBe(embedding.id);
  await vi.waitFor(async () => {
    const { body } = await server.get(`/jobs/${embedding.id}`);
    expect(body.job).toMatchObject({ type: 'embed-index', status: 'failed' });
  });

  expect(await server.post('/memory/relate', { fromId: 'a' })).toEqual({
    status: 400,
    body: { error: 'fromId and toId required' },
  });
  const { body } = await server.post('/memory/relate', { fromId: 'a', toId: 'b', projectId: 'p' });
  expect(body).toMatchObject({ ok: true, edge: { type: 'related_edge', tags: ['related', 'project:p'] } });
  // The single stored edge is read in both directions.
  expect(await memoryManager.getRelationshipsMap()).toEqual(
    new Map([
      ['a', ['b']],
      ['b', ['a']],
    ]),
  );
});
