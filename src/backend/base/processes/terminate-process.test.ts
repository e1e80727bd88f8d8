/*
 * Checks how handles are classified, and that an external one is ended: with a real child, and
 * with a recorded command for Windows.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { expect, test } from 'vitest';
import { classifyManagedProcess, terminateManagedProcess } from './terminate-process.js';

const kill = () => true;

// Exit code 0 counts as ended too, because the code is compared with null and not tested for
// truth.
test.each([
  ['missing', null],
  ['in-process', { kind: 'in-process', pid: 42, kill }],
  ['in-process', { pid: process.pid, kill }],
  ['stale', { pid: 0, kill }],
  ['stale', { pid: 42, exitCode: 0, kill }],
  ['stale', { pid: 42, signalCode: 'SIGTERM', kill }],
  ['stale', { pid: 42 }],
  ['external', { pid: 42, exitCode: null, signalCode: null, kill }],
])('a handle is %s', (expected, handle) => {
  expect(classifyManagedProcess(handle)).toBe(expected);
});

test('ends a live child and never signals it again', async () => {
  const child = spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)'], { stdio: 'ignore' });
  await once(child, 'spawn');
  expect(terminateManagedProcess(child)).toBe('external');
  // `signalCode` is set by the time of this event. Without the wait, the second call could still
  // find the child `external`.
  await once(child, 'exit');
  expect(child.signalCode).toBe('SIGKILL');
  expect(terminateManagedProcess(child)).toBe('stale');
});

test('ends the whole process tree on Windows', () => {
  const runs: unknown[] = [];
  const runProgram = (command: string, args: string[]) => runs.push([command, ...args]);
  // Passing `platform` and `runProgram` takes the Windows branch on every system, and no real
  // program is started.
  terminateManagedProcess({ pid: 4242, kill }, { platform: 'win32', runProgram });
  expect(runs).toEqual([['taskkill.exe', '/pid', '4242', '/T', '/F']]);
});
