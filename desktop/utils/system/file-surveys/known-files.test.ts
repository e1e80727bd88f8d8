import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { createKnownFiles } from './known-files.js';

const folder = await mkdtemp(join(tmpdir(), 'known-'));
afterAll(() => rm(folder, { recursive: true }));

test('a file is read once for each change, and again where another program held it the first time', async () => {
  const paths = ['boat', 'raft'].map((name) => join(folder, name));
  for (const path of paths) await writeFile(path, 'oak');
  let held = paths[1];
  const readFiles = vi.fn(async (asked: readonly string[]) =>
    asked.map((path) => (path === held ? null : 'read')),
  );
  const readKnown = createKnownFiles(readFiles);
  expect(await readKnown(paths)).toEqual(['read', null]);
  held = undefined;
  expect(await readKnown(paths)).toEqual(['read', 'read']);
  await writeFile(paths[0]!, 'birch');
  await readKnown(paths);
  await readKnown(paths);
  expect(readFiles.mock.calls).toEqual([[paths], [[paths[1]]], [[paths[0]]]]);
});
