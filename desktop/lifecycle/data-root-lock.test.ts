import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readFile, rm, utimes, writeFile } from 'node:fs/promises';
import { hostname, tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { readStartTime } from '#base/processes/process-tree.js';
import { lockDataRoot } from './data-root-lock.js';

const folders: string[] = [];
afterAll(() => Promise.all(folders.map((folder) => rm(folder, { recursive: true }))));
let dataRoot: string;
let path: string;
beforeEach(async () => {
  dataRoot = await mkdtemp(join(tmpdir(), 'lock-'));
  folders.push(dataRoot);
  path = join(dataRoot, 'in-use.lock');
});

const lock = (onLost = () => {}) => lockDataRoot({ dataRoot, onLost, beatMs: 100 });
const leaveLock = (host: string, pid: number, startTime?: string | null) =>
  writeFile(path, JSON.stringify({ host, pid, startTime }));

test.skipIf(process.platform === 'win32')(
  'of two applications on the same data, the second is told',
  async () => {
    // It is told at once, however seldom the first one shows that it lives.
    const lockSlowly = () => lockDataRoot({ dataRoot, onLost: () => {}, beatMs: 1e9 });
    await lockSlowly();
    await expect(lockSlowly()).rejects.toThrow(`Another Kestrelbay is working with the data in ${dataRoot}`);
  },
);

test('a machine that shares the folder counts as long as it shows that it lives', async () => {
  await leaveLock('attic', 1);
  let beat = Promise.resolve();
  const beating = setInterval(() => {
    beat = utimes(path, new Date(), new Date());
  }, 50);
  await expect(lock()).rejects.toThrow('on the computer "attic"');
  clearInterval(beating);
  await beat;
  await lock();
});

test('what a crash left behind holds nobody up', async () => {
  const { pid } = spawnSync(process.execPath, ['-e', '']);
  await leaveLock(hostname(), pid);
  // Who looked for signs of life would never come to an end.
  const onLocked = vi.fn();
  lockDataRoot({ dataRoot, onLost: () => {}, beatMs: 1e9 }).then(onLocked);
  await vi.waitFor(() => expect(onLocked).toHaveBeenCalled());
});

test.skipIf(process.platform === 'win32')(
  'an application that was killed counts as ended, though nobody has taken notice',
  async () => {
    // The shell gives way to a program that never asks after its children.
    const starter = spawn('sh', ['-c', 'sleep 1000 & echo $!; exec sleep 1000']);
    const pid = Number(String((await once(starter.stdout, 'data'))[0]));
    await leaveLock(hostname(), pid, await readStartTime(pid));
    process.kill(pid, 'SIGKILL');
    await lock();
    starter.kill();
  },
);

test('who ends right after such a sleep leaves the lock alone, too', async () => {
  await lockDataRoot({ dataRoot, onLost: () => {}, beatMs: 1e9 });
  await leaveLock('attic', 1);
  process.listeners('exit').at(-1)!(0);
  expect(await readFile(path, 'utf8')).toContain('attic');
});

test('who has slept while another one took over learns of it, and leaves the lock alone', async () => {
  const onLost = vi.fn();
  await lock(onLost);
  await leaveLock('attic', 1);
  await vi.waitFor(() => expect(onLost).toHaveBeenCalledOnce());
  expect(await readFile(path, 'utf8')).toContain('attic');
});
