import { spawnSync } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { takeInstanceLock } from './single-instance.js';

const userDataDir = await mkdtemp(join(tmpdir(), 'instance-'));
afterAll(() => rm(userDataDir, { recursive: true }));

test('an application that only waits for its user does not end by itself', () => {
  const keepingAlive = () => process.getActiveResourcesInfo().filter((name) => name === 'PipeWrap').length;
  const before = keepingAlive();
  const lock = takeInstanceLock(join(userDataDir, 'waiting'), () => {});
  expect(keepingAlive()).toBe(before + 1);
  lock!.release();
});

test('one instance at a time, which hears of the next launch; a crashed one does not count', async () => {
  // What a killed process leaves behind: the socket's file without anybody listening.
  const path = join(userDataDir, 'instance.sock');
  const crash = `require('net').createServer().listen(${JSON.stringify(path)}, () => process.kill(process.pid, 'SIGKILL'))`;
  spawnSync(process.execPath, ['-e', crash]);

  const onSecondLaunch = vi.fn();
  const lock = takeInstanceLock(userDataDir, onSecondLaunch);
  expect(lock).not.toBeNull();
  expect(takeInstanceLock(userDataDir, () => {})).toBeNull();
  await vi.waitFor(() => expect(onSecondLaunch).toHaveBeenCalledTimes(1));

  lock!.release();
  const next = takeInstanceLock(userDataDir, () => {});
  expect(next).not.toBeNull();
  next!.release();
});
