/*
 * Checks which of two folders, whose names differ only in capital letters, is chosen as they
 * appear one by one.
 */
import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { findUserDataDir } from './user-data-dir.js';

const folder = await mkdtemp(join(tmpdir(), 'user-data-'));
vi.stubEnv('XDG_CONFIG_HOME', folder);
afterAll(async () => {
  vi.unstubAllEnvs();
  await rm(folder, { recursive: true });
});

// First neither folder exists, then only "tern", then both: the small letters win only in the
// second case.
test.runIf(process.platform === 'linux')('settings of another version are found on Linux, too', async () => {
  expect(findUserDataDir('Tern')).toBe(join(folder, 'Tern'));
  await mkdir(join(folder, 'tern'));
  expect(findUserDataDir('Tern')).toBe(join(folder, 'tern'));
  await mkdir(join(folder, 'Tern'));
  expect(findUserDataDir('Tern')).toBe(join(folder, 'Tern'));
});
