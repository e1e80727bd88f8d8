/*
 * Runs the file tools against a temporary home with two projects, atlas and bay, and a code folder
 * that may only be read. The tests share that home and run in order, so files and links made by
 * one remain for the next. They cover editing, listing, the borders of a project, excluded names,
 * mixed capitals, size limits and what the log may hold.
 */
import { chmod, mkdir, stat, symlink } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { openTestHome } from '../test-home.js';
import { isExcludedPath } from './excluded-paths.js';

const projects = [
  { id: 'p1', name: 'Atlas', folderName: 'atlas' },
  { id: 'p2', name: 'Bay', folderName: 'bay' },
];
const { home, read, write } = await openTestHome({
  'kestrelbay/projects_index.json': JSON.stringify({ projects }),
  'work/projects/atlas/notes.txt': 'one\ntwo\nthree',
  'work/projects/bay/secret.txt': 'secret',
  'code/readme.md': 'Hull',
  'code/.git/config': '',
  'code/.env.local': '',
  'code/passwords.txt': '',
});
vi.stubEnv('KESTRELBAY_BASE_PATH', join(home, 'work'));
vi.stubEnv('KESTRELBAY_CODEBASE_PATH', join(home, 'code'));
/**
 * Loaded only after the variables are set, because the module reads its configuration once, on
 * import. A static import would run before them.
 */
const tools = await import('./file-system-utils.js');
const workspace = join(home, 'work/projects/atlas');

test('a model edits the files of its project', async () => {
  // An unusual mode, so that the check below shows whether an edit keeps a file's permissions.
  await chmod(join(workspace, 'notes.txt'), 0o750);
  await tools.editFileSection('notes.txt', 2, 2, '2a\n2b', 'p1');
  await tools.insertLines('notes.txt', 0, 'zero', 'p1');
  await tools.insertLines('notes.txt', 5, 'four', 'p1');
  expect(await tools.readFileContent('notes.txt', 'p1')).toBe('zero\none\n2a\n2b\nthree\nfour');
  // In a JavaScript replacement string, $& stands for the match itself. Here it must arrive
  // literally, and only the first 2, the one in "2a", may change.
  expect(await tools.findAndReplace('notes.txt', '2', '$&', false, 'p1')).toBe(1);
  // Four hits: one each in "zero" and "one", and two in "three".
  expect(await tools.findAndReplace('notes.txt', 'e', 'E', true, 'p1')).toBe(4);
  expect(await read('work/projects/atlas/notes.txt')).toBe('zEro\nonE\n$&a\n2b\nthrEE\nfour');
  const before = await stat(join(workspace, 'notes.txt'));
  expect(before.mode & 0o777).toBe(0o750);
  expect(await tools.findAndReplace('notes.txt', 'nothing', '', true, 'p1')).toBe(0);
  // Without a hit the file isn't written again, so its modification time stays.
  expect((await stat(join(workspace, 'notes.txt'))).mtimeMs).toBe(before.mtimeMs);

  await tools.copyFile(join(home, 'code/readme.md'), 'docs/a.md', 'p1');
  await tools.moveFile('docs/a.md', 'docs/b.md', 'p1');
  expect(await tools.listFiles('docs', 'p1')).toEqual([expect.stringMatching(/^b\.md \(File, 4 bytes, Mod/)]);
  await tools.deleteFile('docs/b.md', 'p1');
  expect(await tools.listFiles('docs', 'p1')).toEqual(["Directory 'docs' is empty."]);
  // This tool is given an absolute path and no project, so the path is resolved for writing first.
  await tools.deleteFileOrDirectory(await tools.resolveSafePath('docs', 'write', 'p1'));
  await expect(tools.listFiles('docs', 'p1')).rejects.toThrow('ENOENT');
});

test('a listing of the code hides what is excluded', async () => {
  // Without arguments the code folder is listed; of its four entries only the readme may show.
  expect(await tools.listFiles()).toEqual([expect.stringMatching(/^readme\.md /)]);
  expect(tools.EXCLUDED_PATHS).toHaveLength(10);
});

test('no path leads out of the project, nor to what is excluded', async () => {
  await symlink(join(home, 'work/projects/bay'), join(workspace, 'way-out'));
  await write('code/.env', 'key');
  // The link has a harmless name but leads to an excluded file, so it is refused only because the
  // canonical path is checked as well.
  await symlink(join(home, 'code/.env'), join(home, 'code/plain.txt'));
  const outside = 'is outside allowed directories';
  // Four ways out: plain parent steps, a link to the other project, parent steps with backslashes,
  // and an absolute path. The backslashes matter on systems where they are ordinary characters in
  // a name, until the resolver turns them into slashes.
  for (const path of [
    '../bay/secret.txt',
    'way-out/secret.txt',
    'a\\..\\..\\bay\\secret.txt',
    '/etc/hosts',
  ]) {
    await expect(tools.readFileContent(path, 'p1')).rejects.toThrow(outside);
    await expect(tools.writeFileContent(path, '', 'p1')).rejects.toThrow(outside);
  }
  // The same file could be copied from above: the code folder is open to reading, not to deleting.
  await expect(tools.deleteFile(join(home, 'code/readme.md'), 'p1')).rejects.toThrow(outside);
  for (const path of ['.env', '.git/config', 'passwords.txt', 'plain.txt']) {
    await expect(tools.readFileContent(path)).rejects.toThrow(`Path '${path}' is excluded`);
  }
  // The projects folder itself is refused too, as deleting it would take every project along. In
  // the third path, join already resolves the parent steps, which gives the code folder.
  for (const path of [home, join(home, 'work/projects'), join(workspace, 'way-out/../../../../code')]) {
    await expect(tools.deleteFileOrDirectory(path)).rejects.toThrow('outside the projects folder');
  }
  await expect(tools.writeFileContent('a', '', null)).rejects.toThrow('currentProjectId is required');
  await expect(tools.listFiles('.', 'p9')).rejects.toThrow('Project with ID p9 not found.');
  expect(await read('work/projects/bay/secret.txt')).toBe('secret');
});

test.each([
  ['/code/.ENV', 'linux', false],
  ['/code/.ENV', 'darwin', true],
  ['/code/Node_Modules/a.js', 'win32', true],
  ['/code/credentials.json', 'linux', true],
  ['/code/.env.d/a.txt', 'linux', false],
] as const)('%s is excluded on %s: %s', (path, platform, isExcluded) => {
  expect(isExcludedPath(path, platform)).toBe(isExcluded);
});

test('capitals that a model mixes up lead to the project all the same', async () => {
  // Where capitals count, this is a second folder beside atlas. The file must still land in atlas,
  // since the resolver joins the remaining names to the project's own root.
  await mkdir(join(home, 'work/projects/ATLAS'), { recursive: true });
  await tools.writeFileContent(join(home, 'work/projects/ATLAS/caps.txt'), 'x', 'p1');
  expect(await read('work/projects/atlas/caps.txt')).toBe('x');
});

test('files that an edit would damage, or that are too long to read, are refused', async () => {
  // In Latin-1 the ö is a single byte that is not valid UTF-8. Decoding and rewriting the text
  // would lose it, while Base64 carries the bytes unchanged.
  const latin = Buffer.from('Köln', 'latin1');
  await write('work/projects/atlas/old.txt', latin);
  await expect(tools.findAndReplace('old.txt', 'K', 'C', true, 'p1')).rejects.toThrow('not UTF-8');
  expect(await tools.readFileContentBinary('old.txt', 'p1')).toBe(latin.toString('base64'));
  // Exactly 1024 × 1024 bytes may still be read; one more is refused.
  await write('code/long.txt', 'x'.repeat(1_048_576));
  expect(await tools.readFileContent('long.txt')).toHaveLength(1_048_576);
  await write('code/long.txt', 'x'.repeat(1_048_577));
  await expect(tools.readFileContent('long.txt')).rejects.toThrow(
    'File is too large to read (max 1MB): long',
  );
});

test('the log tells of every step, and nothing of what the files hold', async () => {
  await tools.writeFileContent('diary.txt', 'a private thought', 'p1');
  await tools.findAndReplace('diary.txt', 'private', 'quiet', true, 'p1');
  const lines = await read('file-system-utils-debug.log');
  // The 24 characters in brackets are the length of an ISO timestamp, and 17 is the length of the
  // text, so the log gives a size in place of the content.
  expect(lines).toMatch(/^\[.{24}\] \[FS_UTILS\] write \{.*diary\.txt","bytes":17\}$/m);
  expect(lines).not.toMatch(/private|quiet/);
});
