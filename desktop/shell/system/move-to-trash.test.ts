/*
 * Moves two files of the same name to the trash, one after the other, and checks that both are
 * kept and that the second one's note tells where it came from.
 */
import { existsSync } from 'node:fs';
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { moveToTrash } from './move-to-trash.js';

const folder = await mkdtemp(join(tmpdir(), 'trash-'));
afterAll(() => rm(folder, { recursive: true }));

test.skipIf(process.platform !== 'linux')('the file manager can restore what goes to the trash', async () => {
  // On the same disk as the file, so this trash is taken and the user's own stays untouched.
  vi.stubEnv('XDG_DATA_HOME', join(folder, 'share'));
  // The note must hold the blank and the percent sign as %20 and %25, while the trashed file keeps
  // them as they are.
  const path = join(folder, 'old backup%.zip');
  for (const content of ['first', 'second']) {
    await writeFile(path, content);
    await moveToTrash(path);
    expect(existsSync(path)).toBe(false);
  }
  const trash = join(folder, 'share', 'Trash');
  expect((await readdir(join(trash, 'files'))).sort()).toEqual(['old backup%.zip', 'old backup%.zip.2']);
  expect(await readFile(join(trash, 'files', 'old backup%.zip.2'), 'utf8')).toBe('second');
  const info = await readFile(join(trash, 'info', 'old backup%.zip.2.trashinfo'), 'utf8');
  expect(info).toMatch(
    /^\[Trash Info\]\nPath=\/.*\/old%20backup%25\.zip\nDeletionDate=\d{4}-\d\d-\d\dT[\d:]{8}\n$/,
  );
});
