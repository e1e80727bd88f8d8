/*
 * Checks reading and unpacking against real files in one temporary folder, where each test uses
 * names of its own. Sound archives come from the yazl library through `writeZip`, and one with a
 * false checksum from `buildZip`. `readAll` turns any source into a record of paths and texts, so
 * that folders, archives and single files can be compared with the same expected record.
 */
import { mkdir, mkdtemp, readdir, readFile, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { afterAll, expect, test } from 'vitest';
import { ZipFile } from 'yazl';
import { buildZip } from './build-test-zip.js';
import { extractArchive } from './extract-archive.js';
import { openFileSource, readSourceFile } from './file-source.js';

const root = await mkdtemp(join(tmpdir(), 'archives-'));
afterAll(() => rm(root, { recursive: true }));

/** As people type these names; a Mac's disk and archives hold them in another form. */
const FILES = { 'chats.json': '[1]', 'media/été.png': 'picture' };

/** An archive whose file names the writer would not check: "__/" stands for "../". */
async function writeZip(name: string, files: Record<string, string>): Promise<string> {
  const archive = new ZipFile();
  // Names are stored decomposed, "é" as "e" and an accent, while the tests expect them back as
  // typed.
  for (const [path, text] of Object.entries(files))
    archive.addBuffer(Buffer.from(text), path.normalize('NFD'));
  archive.end();
  // Latin-1 turns each byte into one character and back, and both spellings have three, so the
  // lengths and offsets in the archive still hold.
  const bytes = (await buffer(archive.outputStream)).toString('latin1').replaceAll('__/', '../');
  await writeFile(join(root, name), bytes, 'latin1');
  return join(root, name);
}

async function readAll(path: string): Promise<Record<string, string>> {
  const source = await openFileSource(path);
  const texts: Record<string, string> = {};
  for (const file of source.files) texts[file.path] = String(await readSourceFile(file, 100));
  source.close();
  return texts;
}

test('a folder and an archive of it hold the same files, and nothing from outside', async () => {
  const folder = join(root, 'folder');
  await mkdir(join(folder, 'media'), { recursive: true });
  for (const [path, text] of Object.entries(FILES))
    await writeFile(join(folder, path.normalize('NFD')), text);
  // Following this link would bring in everything beside the folder, and the folder itself again.
  await symlink(root, join(folder, 'outside'));
  expect(await readAll(folder)).toEqual(FILES);
  // The ending .tmp shows that an archive is known by its first bytes, not by its name.
  expect(await readAll(await writeZip('upload.tmp', { ...FILES, '__/outside.txt': 'x' }))).toEqual(FILES);
  expect(await readAll(join(folder, 'chats.json'))).toEqual({ 'chats.json': '[1]' });
});

test.each([
  [{ maxFiles: 1 }, 'too many files'],
  [{ maxTotalBytes: 5 }, 'more than is plausible'],
  [{ unsuspiciousBytes: 100, maxExpansion: 2 }, 'more than is plausible'],
])('an archive beyond %j is refused', async (limits, message) => {
  // Together 2001 bytes, which pack into a few hundred. With `maxExpansion` 2, twice the archive's
  // size is still less than the 2000 of a.txt.
  const archive = await writeZip('large.zip', { 'a.txt': 'a'.repeat(2000), 'b.txt': 'b' });
  await expect(openFileSource(archive, limits)).rejects.toThrow(message);
});

test('a file whose content has changed is told, not handed out as if it were whole', async () => {
  const archive = join(root, 'changed.zip');
  // The sizes are true, so only the checksum can give the change away.
  await writeFile(archive, buildZip([{ name: 'a.txt', content: 'text', claims: { crc: 1 } }]));
  await expect(readAll(archive)).rejects.toThrow('Damaged archive entry: a.txt');
});

test('names that only other systems can store are shortened', async () => {
  // The title has 100 characters but 300 bytes, too many for Linux; the folder's 255 bytes just
  // fit.
  const [title, folder] = ['長い題名'.repeat(25), 'a'.repeat(255)];
  await extractArchive(await writeZip('long.zip', { [`${folder}/${title}.md`]: 'x' }), join(root, 'long'));
  expect(await readdir(join(root, 'long'))).toEqual([folder]);
  const [name] = await readdir(join(root, 'long', folder));
  expect(name).toMatch(/^長い題名.*\.md$/);
});

test('an unpacked folder is complete, or it does not exist', async () => {
  const archive = await writeZip('good.zip', {
    ...FILES,
    'What?/aux.txt': 'x',
    // On some systems or on all, these would be one file.
    'Tea?.md': 'asked',
    'Tea*.md': 'starred',
    'TEA_.md': 'loud',
    '__/outside.txt': 'x',
  });
  await extractArchive(archive, join(root, 'good'));
  // Places are given in the order of the sorted paths: "TEA_.md" comes first and keeps its name,
  // then "Tea*.md" gets 2 and "Tea?.md" 3.
  const teas = ['TEA_.md', 'Tea_ (2).md', 'Tea_ (3).md'];
  expect((await readdir(join(root, 'good'), { recursive: true })).sort()).toEqual(
    [...teas, 'What_', join('What_', '_aux.txt'), 'chats.json', 'media', join('media', 'été.png')].sort(),
  );
  const texts = teas.map((name) => readFile(join(root, 'good', name), 'utf8'));
  expect((await Promise.all(texts)).sort()).toEqual(['asked', 'loud', 'starred']);

  const bytes = await readFile(archive);
  const damaged = join(root, 'damaged.zip');
  // Bytes 40 to 59 follow the first header of 30 bytes and the name "chats.json" of 10. The
  // directory at the archive's end stays whole.
  await writeFile(damaged, bytes.fill(0xff, 40, 60));
  // Listed after the damaged archive is written, so any difference would be a folder left behind,
  // finished or not.
  const before = await readdir(root);
  await expect(extractArchive(damaged, join(root, 'bad'))).rejects.toThrow();
  expect(await readdir(root)).toEqual(before);
});
