/*
 * Drives the vector store through the `memory` object of a test store: vectors are made, searched,
 * removed and reconciled, and the JSONL files are then compared with what should be left. Most
 * tests replace the model by `embedTopics`. Some start a second operation while the first still
 * runs, because rows and memories may change between its steps.
 */
import fs from 'node:fs';
import { appendFile, mkdir, readdir, readFile, rmdir } from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { fileQueue } from '#base/files/work-queue.js';
import { createTestStore, toLines } from '../test-store.js';
import { embedTopics, topicVector } from './test-embedder.js';

const { open } = createTestStore();
const openWithModel = (files?: Record<string, string>) =>
  open(files, { embeddingProviderFactory: embedTopics });
/**
 * The month decides the file: vectors of entries with this timestamp go to `monthPath`.
 */
const timestamp = '2025-03-04T10:00:00.000Z';
const monthPath = 'vectors/embeddings/2025-03.jsonl';
const entry = (id: string, ...tags: string[]) => ({ id, type: 'a', content: id, tags });
const row = (id: string, topic = 'tea') => ({ id, chunk: 0, vector: topicVector(topic) });

// The last column lists the expected chunk numbers; `undefined` means that no file is written.
// 1025 characters need a second window, and 10,000 stop at eight. In the partly blank text window
// 1 gets no row but keeps its number, hence 0, 2, 3.
test.each([
  ['too short', 'a'.repeat(19), undefined],
  ['short', 'a'.repeat(1024), [0]],
  ['longer than one window', 'a'.repeat(1025), [0, 1]],
  ['very long', 'a'.repeat(10_000), [0, 1, 2, 3, 4, 5, 6, 7]],
  ['partly blank', `${'a'.repeat(850)}${' '.repeat(1000)}${'a'.repeat(850)}`, [0, 2, 3]],
])('a text that is %s gets vectors for its windows', async (_, content, chunks) => {
  const { memory, read } = await openWithModel();
  expect(await memory.indexMemoryNow({ id: '1', type: 'a', content, timestamp })).toBe(chunks !== undefined);
  const text = await read(monthPath).catch(() => undefined);
  expect(text?.match(/"chunk":\d/g)).toEqual(chunks?.map((chunk) => `"chunk":${chunk}`));
});

test('without the model a memory is not indexed, and nothing fails', async () => {
  const { memory } = await open();
  expect(await memory.indexMemoryNow({ id: '1', type: 'a', content: 'a'.repeat(20) })).toBe(false);
  expect(await memory.embedText('tea')).toEqual([]);
});

test('a text is embedded as a direction, from its beginning', async () => {
  const { memory } = await openWithModel();
  expect(await memory.embedText('tea, tea')).toEqual(topicVector('tea'));
  // The topic word stands behind 512 other characters, and the empty answer shows that it no
  // longer counts.
  expect(await memory.embedText(`${'a'.repeat(512)} tea`)).toEqual([]);
});

test('vectors are read however their lines are written, and new ones as soon as they are there', async () => {
  // Without spaces these go through the quick number reader: `1e-7` becomes 1 / 10^7, and the long
  // fraction becomes its digits divided by 10^21. The line with spaces starts with `vector`
  // instead of `id`, so it takes the way through JSON, as does the one ending in `\r`. Both ways
  // must give the same floats.
  const numbers = '-0.25, 1e-7 ,0.000012345678901234568,1';
  const { memory, basePath } = await openWithModel({
    [monthPath]: [
      `{"id":"plain","chunk":0,"vector":[${numbers.replaceAll(' ', '')}]}`,
      `{"id":"plain","chunk":1,"vector":[1]}\r`,
      `{"vector":[${numbers}],"id":"other \\"order\\""}`,
      '{"id":"torn","chunk":0,"vector":[0.5,0.',
      '{"id":"empty","chunk":0}\n\nno json',
    ].join('\n'),
    'vectors/embeddings.jsonl': toLines(row('plain'), row('legacy')),
  });
  // A list shorter than 384 numbers leaves the other places zero.
  const expected = new Float32Array(384);
  expected.set([-0.25, 1e-7, 0.000012345678901234568, 1]);
  const [plain, other, ...rest] = await memory.getVectorIndex();
  expect(plain).toEqual({ id: 'plain', vector: expected });
  expect(other).toEqual({ id: 'other "order"', vector: expected });
  // Each id comes once, with its first row: neither chunk 1 of `plain` nor its row in the older
  // file shows up again. The torn line and those without a vector are passed over.
  expect(rest.map(({ id }) => id)).toEqual(['legacy']);

  // The file ends in `no json` without a line break, so the new row needs one in front to be a
  // line of its own.
  await appendFile(join(basePath, monthPath), `\n${toLines(row('new'))}`);
  expect((await memory.getVectorIndex()).map(({ id }) => id)).toContain('new');
});

test('vectors that could not be read are read at the next use', async () => {
  const { memory, basePath, write } = await openWithModel({ [monthPath]: toLines(row('1')) });
  // A folder with the name of a month's file makes reading fail with EISDIR. The failure must not
  // be remembered once a proper file has taken its place.
  const unreadable = join(basePath, 'vectors/embeddings/2025-04.jsonl');
  await mkdir(unreadable);
  await expect(memory.getVectorIndex()).rejects.toThrow('EISDIR');
  await rmdir(unreadable);
  await write('vectors/embeddings/2025-04.jsonl', toLines(row('2')));
  expect((await memory.getVectorIndex()).map(({ id }) => id)).toEqual(['1', '2']);
});

test('deleting a memory removes its vectors and leaves all other lines', async () => {
  // The torn line mentions id 1, but it cannot be parsed and so tells no id; it has to stay.
  const kept = ['{"id":"1","chunk":0,"vec', JSON.stringify(row('2'))];
  const untouched = `${toLines(row('2'))}\n\n`;
  const { memory, read } = await openWithModel({
    'a.jsonl': toLines(entry('1'), entry('2')),
    [monthPath]: toLines(row('1'), '', ...kept, { ...row('1'), chunk: 1 }),
    'vectors/embeddings/2025-04.jsonl': untouched,
    'vectors/embeddings.jsonl': toLines(row('1')),
  });
  await memory.deleteEntriesBatch(['1']);
  expect(await read(monthPath)).toBe(toLines(...kept));
  // Its two blank lines at the end survive because a file without a row of the deleted memory is
  // not rewritten.
  expect(await read('vectors/embeddings/2025-04.jsonl')).toBe(untouched);
  expect(await read('vectors/embeddings.jsonl')).toBe('');
});

test('vectors that are added while others are removed are all kept', async () => {
  const ids = Array.from({ length: 20 }, (_, number) => `${number}`);
  const { memory } = await openWithModel({ [monthPath]: toLines(...ids.map((id) => row(id))) });
  const content = 'a cup of tea in the garden';
  // Appending and rewriting meet in the same file here. A rewrite that put back an earlier state
  // would lose rows appended meanwhile.
  await Promise.all(
    ids.flatMap((id) => [
      memory.indexMemoryNow({ id: `new ${id}`, type: 'a', content, timestamp }),
      memory.removeEmbeddings([id]),
    ]),
  );
  const kept = (await memory.getVectorIndex()).map(({ id }) => id);
  expect(kept.sort()).toEqual(ids.map((id) => `new ${id}`).sort());
});

test('a memory that is deleted while the model reads it gets no vectors', async () => {
  // Each call of the embedder puts its `resolve` here, so the test decides when the model is done.
  let answer = (_vector: number[]) => {};
  const embed = () => new Promise<number[]>((resolve) => (answer = resolve));
  const { memory, list } = await open({}, { embeddingProviderFactory: () => embed });
  const added = await memory.addMemory({ type: 'a', content: 'a cup of tea in the garden', timestamp });
  // The id enters `awaited` before the first pause, so the deletion can take it out again. Once
  // the vector arrives, `embedMemory` misses the id and writes nothing.
  const indexing = memory.indexMemoryNow(added);
  await memory.deleteEntriesBatch([added.id]);
  answer(topicVector('tea'));
  expect(await indexing).toBe(false);
  expect(await list()).not.toContain(monthPath);
});

test('no copy of a deleted memory stays in the cache', async () => {
  // About 1.1 MB of text, enough for a copy to be saved, even with one row fewer after the
  // removal.
  const rows = Array.from({ length: 150 }, (_, number) => ({
    ...row(`memory-${number}`),
    vector: Array(384).fill(1 / Math.sqrt(384)),
  }));
  const { memory, basePath } = await openWithModel({ [monthPath]: toLines(...rows) });
  const cacheDir = join(basePath, '..', 'cache', 'vectors');
  const readCache = async () => {
    // Copies are written in the background, so the queue must be empty before the folder is read.
    await fileQueue.drain();
    const names = await readdir(cacheDir);
    const copies = await Promise.all(names.map((name) => readFile(join(cacheDir, name), 'latin1')));
    return copies.join();
  };
  await memory.getVectorIndex();
  expect(await readCache()).toContain('"memory-7"');
  expect(await memory.removeEmbeddings(['memory-7'])).toBe(1);
  const copies = await readCache();
  expect(copies).toContain('"memory-8"');
  // The quotes belong to the search: without them `memory-70` would match too.
  expect(copies).not.toContain('"memory-7"');
});

// The default limit is 0.6 and may be reached but not exceeded: 6 of 10 go, 7 of 10 abort. `NaN`
// falls back to that default. A dry run removes nothing and never reports `aborted`, even above
// the limit.
test.each([
  { removable: 6, options: {}, rest: 4, aborted: false },
  { removable: 7, options: {}, rest: 10, aborted: true },
  { removable: 7, options: { maxRemovalFraction: 0.8 }, rest: 3, aborted: false },
  { removable: 7, options: { maxRemovalFraction: Number.NaN }, rest: 10, aborted: true },
  { removable: 7, options: { dryRun: true }, rest: 10, aborted: false },
])('reconciling $removable dead rows of 10 with $options leaves $rest', async (example) => {
  const { removable, options, rest, aborted } = example;
  // Always ten rows: for 7 removable ones 1 archived, 6 gone, 1 notebook page and 2 live. The page
  // has no memory either, but its `nb_` prefix keeps it.
  const ids = [
    'archived',
    ...Array(removable - 1).fill('gone'),
    'nb_page',
    ...Array(9 - removable).fill('live'),
  ];
  const { memory, read } = await openWithModel({
    'a.jsonl': toLines(entry('live'), entry('archived', 'dream:archived')),
    [monthPath]: toLines(...ids.map((id) => row(id))),
  });
  expect(await memory.reconcileEmbeddings(options)).toEqual({
    total: 10,
    kept: 10 - removable,
    removedArchived: 1,
    removedOrphan: removable - 1,
    removedFraction: removable / 10,
    aborted,
    dryRun: 'dryRun' in options,
  });
  // The line break at the end adds an empty piece to the split.
  expect((await read(monthPath)).split('\n')).toHaveLength(rest + 1);
});

test('while memories cannot be read, none of the vectors counts as left over', async () => {
  const { memory } = await openWithModel({
    'a.jsonl': toLines(entry('live')),
    [monthPath]: toLines(row('live')),
  });
  const opening = vi.spyOn(fs, 'openSync').mockImplementation(() => {
    throw new Error('EBUSY');
  });
  // The spy changes only the default export of `node:fs`; this carries it over to named imports.
  // It is needed again after the restore, or those would go on throwing.
  syncBuiltinESMExports();
  // No share can exceed 1, so the limit cannot be what saves the row; `hasUnreadable` has to turn
  // the orphan into one to keep.
  expect(await memory.reconcileEmbeddings({ maxRemovalFraction: 1 })).toMatchObject({ kept: 1 });
  opening.mockRestore();
  syncBuiltinESMExports();
});

test('a memory that is added during a reconciliation keeps its vector', async () => {
  const { memory } = await openWithModel({
    'a.jsonl': toLines(entry('live')),
    // Long enough for the rest to happen meanwhile.
    'vectors/embeddings/2025-01.jsonl': toLines(row('live')).repeat(10_000),
    [monthPath]: toLines(row('gone')),
  });
  const reconciling = memory.reconcileEmbeddings();
  // Lets the counting of rows begin before the memory is added. Records are read after the rows,
  // so a counted row of the new memory finds its entry, and a row that comes later is not among
  // the ids to remove.
  await setTimeout(5);
  const content = 'a cup of tea in the garden';
  const added = await memory.addMemory({ type: 'a', content, timestamp, bulkImport: true });
  await memory.indexMemoryNow(added);
  expect(await reconciling).toMatchObject({ removedOrphan: 1 });
  expect((await memory.getVectorIndex()).map(({ id }) => id)).toEqual(['live', added.id]);
});
