import { type SpawnSyncReturns, spawnSync } from 'node:child_process';
import { rmSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { takeInstanceLock } from './single-instance.js';

/** Does what another process might do while this one waits for a program. */
let meanwhile = () => {};
vi.mock('node:child_process', async (importOriginal) => {
  const original = await importOriginal<typeof import('node:child_process')>();
  return {
    ...original,
    spawnSync(...args: Parameters<typeof spawnSync>): SpawnSyncReturns<string | Buffer> {
      const result = original.spawnSync(...args);
      meanwhile();
      return result;
    },
  };
});

const userDataDir = await mkdtemp(join(tmpdir(), 'instance-'));
afterAll(() => rm(userDataDir, { recursive: true }));

test('an application that only waits for its user does not end by itself', () => {
  const keepingAlive = () => process.getActiveResourcesInfo().filter((name) => name === 'PipeWrap').length;
  const before = keepingAlive();
  const lock = takeInstanceLock(join(userDataDir, 'waiting'), () => '');
  expect(keepingAlive()).toBe(before + 1);
  lock!.release();
});

/** What a killed process leaves behind: the socket's file without anybody listening. */
function leaveSocket(path: string): void {
  const crash = `require('net').createServer().listen(${JSON.stringify(path)}, () => process.kill(process.pid, 'SIGKILL'))`;
  spawnSync(process.execPath, ['-e', crash]);
}

test('one instance at a time, which hears of the next launch; a crashed one does not count', async () => {
  leaveSocket(join(userDataDir, 'instance.sock'));
  const onSecondLaunch = vi.fn(() => '');
  const lock = takeInstanceLock(userDataDir, onSecondLaunch);
  expect(lock).not.toBeNull();
  expect(takeInstanceLock(userDataDir, () => '')).toBeNull();
  await vi.waitFor(() => expect(onSecondLaunch).toHaveBeenCalledTimes(1));

  lock!.release();
  const next = takeInstanceLock(userDataDir, () => '');
  expect(next).not.toBeNull();
  next!.release();
});

test('of two starts after a crash only one goes on', async () => {
  const path = join(userDataDir, 'instance.sock');
  leaveSocket(path);
  const faster = createServer();
  meanwhile = () => {
    meanwhile = () => {};
    rmSync(path);
    faster.listen(path);
  };
  expect(takeInstanceLock(userDataDir, () => '')).toBeNull();
  faster.close();
});
