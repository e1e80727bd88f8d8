/*
 * Checks where a profile's memories are kept for different stored paths: a path inside the profile
 * is used as it is, and the others are replaced by the profile's own `memories` folder. Two real
 * profile folders and a link between them are made once and shared by all cases.
 */
import { existsSync } from 'node:fs';
import { mkdir, mkdtemp, realpath, rm, symlink } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { prepareProfileStorage } from './profile-storage.js';

/**
 * Resolved first, because the temporary directory may itself be reached through a link, and the
 * paths are compared as strings.
 */
const usersDir = await realpath(await mkdtemp(join(tmpdir(), 'users-')));
afterAll(() => rm(usersDir, { recursive: true }));
const profileDir = join(usersDir, 'anna');
const otherProfile = join(usersDir, 'ben');
await mkdir(profileDir);
await mkdir(otherProfile);
// Gives a path that looks as if it lay in `anna` but leads into `ben`.
await symlink(otherProfile, join(profileDir, 'link'));

test.each([
  { stored: join(profileDir, 'memories', 'archive'), used: join(profileDir, 'memories', 'archive') },
  { stored: join(otherProfile, 'memories'), used: join(profileDir, 'memories') },
  { stored: join(profileDir, 'link', 'memories'), used: join(profileDir, 'memories') },
  { stored: profileDir, used: join(profileDir, 'memories') },
  { stored: 'memories', used: join(profileDir, 'memories') },
])('memories stored under $stored are kept in $used', async ({ stored, used }) => {
  // Collects what would be saved; the settings object itself stays unchanged.
  const saved: object[] = [];
  const settings = { projectsPath: join(profileDir, 'projects'), memoryPath: stored };
  const { resolvedPaths } = await prepareProfileStorage(profileDir, {
    getSettings: () => settings as never,
    saveSettings: async (changes) => saved.push(changes) as never,
  });
  expect(resolvedPaths.memoryPath).toBe(used);
  expect(existsSync(used)).toBe(true);
  // A corrected path is saved exactly once, and a path that was right already causes no write.
  expect(saved).toHaveLength(used === stored ? 0 : 1);
});
