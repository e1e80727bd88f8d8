/*
 * Prunes real backup folders on disk, since the checks under test look at links, file kinds and
 * the contents of archives. Each test gets a fresh folder, fills it with small zips that are noted
 * as owned, and prunes with a given count. The function that stands in for the trash is passed in,
 * so a test decides whether removal works, fails or is not offered.
 */
import { mkdir, mkdtemp, readdir, realpath, rename, rm, symlink, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { buildZip } from '#base/archives/build-test-zip.js';
import { OWNERSHIP_FILE } from './backup-ownership.js';
import { createRetentionManager } from './backup-retention.js';

/**
 * Resolved first, since the temporary folder may itself lie behind a link and pruning compares a
 * folder with its real path.
 */
const root = await realpath(await mkdtemp(join(tmpdir(), 'retention-')));
afterAll(() => rm(root, { recursive: true }));
let destDir: string;
beforeEach(async () => {
  destDir = await mkdtemp(join(root, 'case-'));
});

/**
 * Takes one digit only: day 3 ends in 32 threes, while day 10 would give 64 digits, which the
 * owned name pattern rejects.
 */
const nameOf = (day: number) => `kestrelbay-backup-2026-01-0${day}_030000-000-${String(day).repeat(32)}.zip`;
const backup = (manifest: unknown = { version: '1.0', categories: {} }) =>
  buildZip([{ name: 'manifest.json', content: JSON.stringify(manifest) }]);

const removeForGood = (path: string) => rm(path);
const manager = (trashItem?: (path: string) => Promise<void>) =>
  createRetentionManager({ trashItem, debugLog: () => {} });

/** Backups of the first days of a month, each noted as our own. */
async function writeBackups(count: number): Promise<void> {
  for (let day = 1; day <= count; day++) {
    await writeFile(join(destDir, nameOf(day)), backup());
    // The order of these notes is what makes a later day count as newer.
    await manager().recordOwnership(destDir, { fileName: nameOf(day), sizeBytes: 1 });
  }
}

test('the newest stay', async () => {
  await writeBackups(7);
  // Newest first the list runs from 7 to 1, and what follows the first five is 2 and 1.
  const { removed, ownedCount } = await manager(removeForGood).pruneOldBackups({
    destDir,
    retentionCount: 5,
  });
  expect([removed.map(({ name }) => name), ownedCount]).toEqual([[nameOf(2), nameOf(1)], 7]);
  // Five backups and the ownership list.
  expect(await readdir(destDir)).toHaveLength(6);
});

test('a new backup stays where the clock was ahead when the earlier ones were written', async () => {
  await writeBackups(2);
  const nextYear = new Date(Date.now() + 365 * 86_400_000);
  // Sorted by file time, day 1 would be the newest and day 2 would go.
  await utimes(join(destDir, nameOf(1)), nextYear, nextYear);
  const { removed } = await manager(removeForGood).pruneOldBackups({ destDir, retentionCount: 1 });
  expect(removed.map(({ name }) => name)).toEqual([nameOf(1)]);
});

// Each puts something else under a name that is still noted. The link even leads to a genuine
// backup and is refused all the same.
test.each<[string, (path: string) => Promise<unknown>]>([
  ['not-a-regular-file', (path) => mkdir(path)],
  ['is-symlink', (path) => symlink(join(destDir, nameOf(2)), path)],
  ['not-a-readable-zip', (path) => writeFile(path, 'my own text')],
  ['no-backup-manifest', (path) => writeFile(path, buildZip([{ name: 'a', content: 'a' }]))],
  ['foreign-manifest-schema', (path) => writeFile(path, backup({ version: '2.0', categories: {} }))],
])('what took the place of a backup stays: %s', async (reason, replace) => {
  await writeBackups(2);
  const path = join(destDir, nameOf(1));
  await rm(path);
  await replace(path);
  const outcome = await manager(removeForGood).pruneOldBackups({ destDir, retentionCount: 1 });
  expect(outcome).toMatchObject({ removed: [], refused: [{ name: nameOf(1), reason }], skipped: null });
  expect(await readdir(destDir)).toContain(nameOf(1));
});

test('nothing is removed where it could not be got back, or where the folder may be another', async () => {
  await writeBackups(2);
  const prune = (folder: string, trashItem?: (path: string) => Promise<void>) =>
    manager(trashItem).pruneOldBackups({ destDir: folder, retentionCount: 1 });
  expect((await prune(destDir)).skipped).toBe('no-recoverable-delete');
  const failing = await prune(destDir, () => Promise.reject(new Error('no trash')));
  expect(failing.refused).toEqual([{ name: nameOf(1), reason: 'trash-failed' }]);

  const link = `${destDir}-link`;
  await symlink(destDir, link);
  expect((await prune(link, removeForGood)).skipped).toBe('backup-dir-is-symlink');
  await rename(join(destDir, OWNERSHIP_FILE), join(destDir, 'lost.json'));
  expect(await prune(destDir, removeForGood)).toMatchObject({ removed: [], ownedCount: 0 });
  // Both backups and the renamed list.
  expect(await readdir(destDir)).toHaveLength(3);
});
