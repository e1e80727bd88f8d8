/*
 * Tests the embedding job as a whole, from its start in the registry to the rows in the files of
 * vectors. `openJob` writes the memories and a tiny model to disk, sets up the registry around the
 * job and returns helpers that start it, wait for its end and read the rows. `acquireModel` is
 * shared by the tests and takes the place of the download, so a test can make it fail between two
 * runs.
 */
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { hasEnded } from '#shared/jobs/jobs.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { getEmbeddingCacheDir } from '#store/embeddings/embedding-cache.js';
import { EMBEDDING_MODEL } from '#store/embeddings/embedding-model.js';
import { createEmbeddingProvider } from '#store/embeddings/embedding-provider.js';
import { tinyModelFiles } from '#store/embeddings/tiny-model.js';
import { createTestStore, toLines } from '#store/test-store.js';
import { createNotificationStore } from '../notifications/notification-store.js';
import type { BackgroundJob } from '../registry/background-job.js';
import { createInternalJobs } from '../registry/internal-jobs.js';
import { createJobRegistry } from '../registry/job-registry.js';
import { createEmbedIndexJob } from './embed-index-job.js';

const stores = createTestStore();

/** Stands for the download. */
let acquireModel: () => Promise<void>;
// A test that ends while its download is set to fail must not pass that on to the next one.
beforeEach(() => {
  acquireModel = async () => {};
});

/**
 * Six repetitions make a text long enough to be embedded: "tea" becomes 23 characters, while the
 * bare "tea" in the first test is passed over.
 */
const text = (words: string) => `${words} `.repeat(6).trim();
const memory = (id: string, words: string, fields: object = {}) => ({
  id,
  type: 'chat',
  content: text(words),
  timestamp: '2026-03-01T10:00:00.000Z',
  ...fields,
});

/** A store with a real, tiny model, and the job over it. */
async function openJob(...memories: object[]) {
  // All memories lie in the file of March 2026, whatever timestamp they carry. Where their vectors
  // go is up to the job.
  const store = await stores.open({ 'global/2026-03.jsonl': toLines(...memories) });
  for (const [name, content] of Object.entries(tinyModelFiles)) {
    // The folder in which the provider looks for a cached model, so the tiny files are loaded in
    // place of the real ones.
    const path = join(getEmbeddingCacheDir(store.basePath), EMBEDDING_MODEL, name);
    await mkdir(dirname(path), { recursive: true });
    await writeFile(path, content);
  }
  const history = { appendJobHistory: async () => {}, readJobHistory: async () => [] };
  const registry = createJobRegistry({ history, debugLog: () => {} });
  const notifications = createNotificationStore();
  const { startJob } = createInternalJobs({
    registry,
    history,
    notifications,
    bodies: {
      'embed-index': createEmbedIndexJob({
        memoryManager: store.memory,
        resolvedPaths: { memoryPath: store.basePath },
        // Reads `acquireModel` anew whenever a provider is made, which is once in each run. Passed
        // directly, a later change by a test would have no effect.
        createProvider: (options) => createEmbeddingProvider({ ...options, acquireModel }),
      }),
    },
  });
  // The given options come last, so that a test can still ask for a continuous job.
  const start = (options: JsonRecord = {}) => startJob('embed-index', { continuous: false, ...options });
  const run = async (options?: JsonRecord) => ended(start(options));
  // Rejects if the month has no file, which is how a missing shard shows.
  const readRows = async (month = '2026-03') => {
    const lines = (await store.read(`vectors/embeddings/${month}.jsonl`)).trim().split('\n');
    return lines.map((line) => JSON.parse(line) as { id: string; chunk: number; vector: number[] });
  };
  return { ...store, registry, notifications, start, run, readRows };
}

/**
 * Waits for any end, be it completed, failed or cancelled. Which one it was is for the test to
 * check.
 */
async function ended(job: BackgroundJob): Promise<BackgroundJob> {
  await vi.waitFor(() => expect(hasEnded(job)).toBe(true));
  return job;
}

const logOf = ({ logs }: BackgroundJob) => logs.map(({ message }) => message);
const idsOf = (rows: { id: string }[]) => rows.map(({ id }) => id);

test('what is worth it is embedded once, each memory in its month, and then found by its meaning', async () => {
  const {
    memory: manager,
    run,
    readRows,
    notifications,
  } = await openJob(
    memory('garden', 'garden'),
    memory('tea', 'tea', { timestamp: 'last summer' }),
    memory('short', 'tea', { content: 'tea' }),
    memory('archived', 'garden', { tags: ['dream:archived'] }),
    memory('profile', 'garden', { type: 'identity_profile' }),
    memory('edge', 'garden', { type: 'related_edge' }),
  );
  // Of the six memories only "garden" and "tea" qualify: the others are too short, archived or of
  // a type that is not embedded.
  const job = await run({ continuous: true, batchSize: 2 });
  expect(job).toMatchObject({ status: 'completed', progress: 100 });
  expect(logOf(job).at(-1)).toBe('Embedding complete. 2 items embedded total (3 in index).');
  expect(idsOf(await readRows())).toEqual(['garden']);
  // "last summer" is no date, so the vectors of "tea" go to the current month.
  expect(idsOf(await readRows(new Date().toISOString().slice(0, 7)))).toEqual(['tea']);
  expect(await manager.vectorSearch('gardens')).toMatchObject([{ id: 'garden' }]);
  expect(notifications.getNotifications()).toMatchObject([
    { title: 'Embedding Complete', message: 'Embedding index updated successfully' },
  ]);

  // The new memo is left out by the next two runs: the first asks for chats only, and the second,
  // which names no types, embeds nothing either.
  await manager.addMemory({ type: 'Memo', content: text('train') });
  await run({ types: ['chat'] });
  expect(logOf(await run({ batchSize: 0 })).at(-1)).toBe(
    'Embedding complete. 0 items embedded total (2 in index).',
  );
  expect(await manager.vectorSearch('train')).toEqual([]);
  // The type was stored as "Memo" and is asked for as "memo": case makes no difference.
  await run({ types: ['memo'] });
  expect(await manager.vectorSearch('train')).toMatchObject([{ type: 'Memo' }]);
});

test('a turn that is saved while the job runs gets its vectors once', async () => {
  const { memory: manager, registry, start, readRows } = await openJob(memory('first', 'tea'));
  const job = start({ continuous: true });
  // With a full bar the job is through with "first", and the turn is saved only then.
  await vi.waitFor(() => expect(job.progress).toBe(100));
  const turn = await manager.addMemory({ type: 'chat', content: text('garden'), timestamp: '2026-03-02' });
  // Indexes the turn directly while the continuous job may come across it as well. One row for
  // each id shows that the two do not both write it.
  await manager.indexMemoryNow(turn);
  await ended(job);
  expect(idsOf(await readRows())).toEqual(['first', turn.id]);
  // Indexing the turn has started no job of its own.
  expect(registry.listJobs()).toHaveLength(1);
});

test('new memos are linked with what is most like them', async () => {
  const { memory: manager, run } = await openJob(
    memory('same', 'garden'),
    memory('near', 'garden garden tea'),
    memory('far', 'garden tea tea tea'),
    memory('other', 'train'),
  );
  // The four chats need their vectors first, as the memo can be linked only with what is in the
  // index.
  await run();
  const memo = await manager.addMemory({ type: 'memo', content: text('garden') });
  // The limit of 20 is above the number of memories, so it is not what keeps "far" and "other"
  // from being linked.
  await run({ types: ['memo'], topNeighbors: 20 });
  const edges = (await manager.getMemories()).filter(({ tags }) => tags?.includes('semantic'));
  // The scores fit a cosine in which each word is a direction of its own: two parts garden and one
  // part tea give 2/√5 = 0.894 against pure garden. By the same sum "far" would reach only 1/√10 =
  // 0.316.
  expect(edges.map(({ content }) => JSON.parse(content))).toEqual([
    { fromId: memo.id, toId: 'same', reason: 'semantic_neighbor', score: 1 },
    { fromId: memo.id, toId: 'near', reason: 'semantic_neighbor', score: 0.894 },
  ]);
});

test('a rebuild makes all vectors anew, and deletes none before the model is there', async () => {
  const { run, start, readRows, write, read, basePath } = await openJob(memory('garden', 'garden'));
  // Vectors in both places that a rebuild has to clear. The id "gone" belongs to no memory, so its
  // row could not come back by embedding.
  await write('vectors/embeddings.jsonl', toLines({ id: 'garden', chunk: 0, vector: [1] }));
  await write('vectors/embeddings/2020-01.jsonl', toLines({ id: 'gone', chunk: 0, vector: [1] }));

  acquireModel = () => Promise.reject(new Error('no network'));
  const offline = await run({ force: true });
  expect(offline).toMatchObject({ status: 'failed', error: 'no network' });
  expect(logOf(offline).at(-1)).toBe(
    'Error loading Transformers.js: no network. Embedding job cannot run in this build.',
  );
  // The old file is still whole, because the model is loaded before anything is cleared.
  expect(await read('vectors/embeddings.jsonl')).toContain('garden');

  acquireModel = async () => {};
  // What cannot be deleted would come twice.
  await mkdir(join(basePath, 'vectors/embeddings/2021-01.jsonl'));
  // A folder with the name of a shard cannot be deleted like a file and so survives. The message
  // shows that the legacy file was deleted before the job gave up.
  expect((await run({ force: true })).error).toMatch(
    /^Force re-embed aborted: could not fully clear the vector store \(legacy=false, surviving shards=1, .+\)/,
  );
  await rm(join(basePath, 'vectors/embeddings/2021-01.jsonl'), { recursive: true });

  // `overwriteExisting` asks for a rebuild just as `force` does, and the job carries `_force` for
  // both.
  expect(await ended(start({ overwriteExisting: true }))).toMatchObject({
    status: 'completed',
    _force: true,
  });
  expect(idsOf(await readRows())).toEqual(['garden']);
  await expect(read('vectors/embeddings/2020-01.jsonl')).rejects.toThrow('ENOENT');
});

test('a file of vectors that cannot be read is told of and costs only itself', async () => {
  const { run, readRows, basePath } = await openJob(memory('garden', 'garden'), memory('tea', 'tea'));
  await run({ batchSize: 1 });
  const path = join(basePath, 'vectors/embeddings/2021-01.jsonl');
  // A folder in the place of a file makes reading fail, whatever the rights of the user who runs
  // the test.
  await mkdir(path);
  const job = await run();
  expect(job.status).toBe('completed');
  expect(
    logOf(job).find((line) => line.startsWith('Warning: could not read existing embeddings')),
  ).toBeTruthy();
  // No id comes twice: the rows of March were still recognised, although another month could not
  // be read.
  expect(idsOf(await readRows())).toEqual(['garden', 'tea']);
});

test('a cancelled job keeps what it has, and the next one goes on', async () => {
  const memories = Array.from({ length: 60 }, (_, number) => memory(`m${number}`, 'tea'));
  const { registry, start, run, readRows, notifications } = await openJob(...memories);
  const job = start({ continuous: true });
  // Far enough for some vectors to be written, but too early for all 60.
  await vi.waitFor(() => expect(job.progress).toBeGreaterThan(10));
  // Paused first, since a job that waits in a pause has to end on cancelling too.
  registry.pauseJob(job);
  registry.cancelJob(job);
  expect(await ended(job)).toMatchObject({ status: 'cancelled', error: null });
  expect(notifications.getNotifications()).toEqual([]);
  const count = (await readRows()).length;
  expect(count).toBeLessThan(60);
  await run();
  // The set shows that no memory is missing, and the length below that none was embedded twice.
  expect(new Set(idsOf(await readRows())).size).toBe(60);
  expect(await readRows()).toHaveLength(60);
});
