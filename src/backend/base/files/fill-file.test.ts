/*
 * Checks that a file is closed by the time filling it has failed, so that it can be removed at
 * once, and that the options reach the stream.
 */
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { afterAll, expect, test } from 'vitest';
import { fillFile } from './fill-file.js';

const folder = await mkdtemp(join(tmpdir(), 'fill-'));
afterAll(() => rm(folder, { recursive: true }));

async function* write(text: string, end?: Error) {
  // Thrown before the first piece, so that the pipeline can fail while the file is still being
  // opened.
  if (end) throw end;
  yield text;
}

test('a file that could not be filled is there to be removed, however early that was known', async () => {
  const path = join(folder, 'film.mp4');
  // One round could pass by luck: a file opened too late would make `rm` fail or turn up in the
  // folder afterwards.
  for (let attempt = 0; attempt < 50; attempt++) {
    const fill = fillFile(path, (file) => pipeline(write('', new Error('broken off')), file));
    await expect(fill).rejects.toThrow('broken off');
    await rm(path);
  }
  expect(await readdir(folder)).toEqual([]);
  await fillFile(path, (file) => pipeline(write('Ahoy'), file), { flags: 'wx', flush: true });
  expect(await readFile(path, 'utf8')).toBe('Ahoy');
  const again = fillFile(path, (file) => pipeline(write('Oho'), file), { flags: 'wx' });
  await expect(again).rejects.toThrow('EEXIST');
});
