/*
 * Takes one month's file through a first read that saves a copy, a read that combines copy and
 * appended text, and a read after the copy was damaged. Passing `undefined` as the current shard
 * makes each read behave like a new start.
 */
import { appendFile, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { fileQueue } from '#base/files/work-queue.js';
import { readVectorShard } from './vector-shard-reader.js';
import { createVectorSnapshots } from './vector-snapshots.js';

const profileDir = await mkdtemp(join(tmpdir(), 'snapshots-'));
afterAll(() => rm(profileDir, { recursive: true }));

test('a later start takes the vectors from the copy and reads only what was added since', async () => {
  const path = join(profileDir, '2025-03.jsonl');
  const copyPath = join(profileDir, 'cache', 'vectors', '2025-03.bin');
  // One line has about 7.3 kB, so 200 make some 1.4 MB, above the 1 MiB from which a copy is
  // saved.
  const line = (id: string) => `{"id":"${id}","chunk":0,"vector":[${Array(384).fill(1 / 3)}]}\n`;
  await writeFile(path, line('first').repeat(200));
  const snapshots = createVectorSnapshots({ basePath: join(profileDir, 'memories') });
  const read = () => readVectorShard(path, undefined, snapshots);

  const first = await read();
  await fileQueue.drain();
  const saved = (await snapshots.load(path))!;
  expect(saved.rows.values).toEqual(first?.rows.values.subarray(0, 200 * 384));

  // Ids that the text lacks show which rows came from the copy.
  await snapshots.save(path, { ...saved, rows: { ...saved.rows, ids: Array(200).fill('from the copy') } });
  await appendFile(path, line('added'));
  expect(new Set((await read())?.rows.ids)).toEqual(new Set(['from the copy', 'added']));

  await writeFile(copyPath, 'damaged');
  expect(new Set((await read())?.rows.ids)).toEqual(new Set(['first', 'added']));
  // The read saved a new copy without waiting, which must end before the folder is removed.
  await fileQueue.drain();
});
