import { mkdir, mkdtemp, readdir, readFile, rm, symlink, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { createJsonFile } from './json-file.js';
import { appendJsonLine, parseJsonLines } from './json-lines.js';
import { readJsonList } from './json-list.js';
import { removeLeftovers } from './leftovers.js';
import { onSetAside } from './set-aside.js';
import { writeFileAtomic } from './write-atomic.js';

const folder = await mkdtemp(join(tmpdir(), 'files-'));
afterAll(() => rm(folder, { recursive: true }));

function listFile(name: string) {
  const parse = (value: unknown) => {
    if (!Array.isArray(value)) throw new Error('not a list');
    return value as number[];
  };
  return createJsonFile({ path: join(folder, name), parse, empty: () => [] });
}

test('changes that start together all arrive', async () => {
  const file = listFile('together.json');
  await Promise.all([1, 2, 3, 4, 5].map((number) => file.update((list) => [...list, number])));
  expect(await listFile('together.json').read()).toEqual([1, 2, 3, 4, 5]);
});

test.each([
  ['read', () => listFile('damaged.json').read(), []],
  ['changed', () => listFile('damaged.json').update((list) => [...list, 3]), [3]],
  ['a list that is read', () => readJsonList(join(folder, 'damaged.json')), []],
])('a damaged file is set aside as soon as it is %s, and its owner told where', async (_use, use, left) => {
  const path = join(folder, 'damaged.json');
  await writeFile(path, '[1, 2,');
  const told: { path: string; keptPath: string }[] = [];
  onSetAside((file) => told.push(file));
  expect(await use()).toEqual(left);
  expect(told).toMatchObject([{ path }]);
  expect(await readFile(told[0]!.keptPath, 'utf8')).toBe('[1, 2,');
  expect(await listFile('damaged.json').read()).toEqual(left);
  await rm(path, { force: true });
});

test('a file that cannot be read is never replaced', async () => {
  const file = listFile('endless.json');
  // A link to itself: nobody can read it, and anybody could replace it.
  await symlink(file.path, file.path);
  await expect(file.update((list) => list)).rejects.toThrow('ELOOP');
});

test('a line cut short by a crash costs no later line', async () => {
  const path = join(folder, 'log.jsonl');
  await writeFile(path, '{"number":1}\n{"numb');
  await Promise.all([2, 3].map((number) => appendJsonLine(path, { number })));
  expect(parseJsonLines(await readFile(path, 'utf8'))).toEqual([{ number: 1 }, { number: 2 }, { number: 3 }]);
});

test('a write through a link reaches the file behind it, however long its name', async () => {
  const target = join(folder, 'x'.repeat(255));
  await writeFile(target, 'old');
  await symlink(target, join(folder, 'link.txt'));
  await writeFileAtomic(join(folder, 'link.txt'), 'new');
  expect(await readFile(target, 'utf8')).toBe('new');
});

test('what a crash left half written is removed, and nothing else', async () => {
  const memories = join(folder, 'crashed', 'memories');
  await mkdir(memories, { recursive: true });
  const leftovers = ['.kestrelbay-0123456789ab.tmp', 'trip.json.tmp-1798700793635-8a3402'];
  const others = ['a.jsonl', 'measurements.202601021530.tmp', 'trip.json.tmp-old'];
  for (const name of [...leftovers, ...others]) {
    await writeFile(join(memories, name), 'private');
    await utimes(join(memories, name), 1_700_000_000, 1_700_000_000);
  }
  // Still being written.
  await writeFile(join(memories, '.kestrelbay-ba9876543210.tmp'), '');
  await removeLeftovers(join(folder, 'crashed'));
  expect((await readdir(memories)).sort()).toEqual(['.kestrelbay-ba9876543210.tmp', ...others]);
});
