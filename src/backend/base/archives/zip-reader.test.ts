/*
 * Runs the reader against archives from another library, archives built with false claims, and
 * archives whose bytes are changed by hand. Most tests write to one shared path in a temporary
 * folder, so they must run one after another. The damaged ones are matched by their error message,
 * which shows at which check the reader stopped.
 */
import { createWriteStream } from 'node:fs';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { afterAll, expect, test, vi } from 'vitest';
import { ZipFile } from 'yazl';
import { buildZip, type ZipPart } from './build-test-zip.js';
import { openZip } from './zip-reader.js';

const folder = await mkdtemp(join(tmpdir(), 'zip-reader-'));
const archivePath = join(folder, 'archive.zip');
afterAll(() => rm(folder, { recursive: true }));

/** Reads every entry, and closes the archive whatever happens. */
async function readAll(bytes: Buffer): Promise<Record<string, string>> {
  await writeFile(archivePath, bytes);
  // Stands outside the `try`, since `openZip` closes the file itself when it fails.
  const archive = await openZip(archivePath);
  try {
    const contents: Record<string, string> = {};
    for (const entry of archive.entries) contents[entry.name] = (await archive.read(entry)).toString();
    return contents;
  } finally {
    await archive.close();
  }
}

test('reads an archive that was written as a stream', async () => {
  const writer = new ZipFile();
  writer.addReadStream(Readable.from(['long '.repeat(1000)]), 'memories/über.txt');
  writer.addReadStream(Readable.from(['short']), 'stored.txt', { compress: false });
  writer.addEmptyDirectory('empty');
  writer.end();
  await pipeline(writer.outputStream, createWriteStream(archivePath));

  const archive = await openZip(archivePath);
  expect(archive.entries.map(({ name, uncompressedSize }) => [name, uncompressedSize])).toEqual([
    ['memories/über.txt', 5000],
    ['stored.txt', 5],
    ['empty/', 0],
  ]);
  // The entries are read at the same time from one file handle, which works because each read
  // names its own position.
  const contents = await Promise.all(archive.entries.map((entry) => archive.read(entry)));
  expect(contents.map(String)).toEqual(['long '.repeat(1000), 'short', '']);
  await archive.close();
});

test('finds the directory before a comment, and data behind a longer local header', async () => {
  const parts = [{ name: 'a.txt', content: 'text', localExtra: 40 }];
  // The comment puts the end record 1,022 bytes before the end, so the backward search has to pass
  // over it. The data is found only with the lengths from the local header.
  expect(await readAll(buildZip(parts, { comment: 'c'.repeat(1000) }))).toEqual({ 'a.txt': 'text' });
});

test('all files are found where their number was too large to be written', async () => {
  const archive = buildZip([{ name: 'a.txt' }, { name: 'b.txt' }]);
  // As of 65,537 files, of which a Mac tells 1.
  archive.writeUInt16LE(1, archive.length - 22 + 10);
  // The first entry already reaches the count of 1; the second is taken because a directory
  // signature follows.
  expect(Object.keys(await readAll(archive))).toEqual(['a.txt', 'b.txt']);
});

const ZEROS = Buffer.alloc(5_000_000);

// The order of checks decides the message. 4,000,000,000 is above the default limit of 64 MiB and
// is refused before any data is read, while 6,000,000 is below it and fails only when the five
// real bytes are compared.
test.each<[string, Omit<ZipPart, 'name'>]>([
  ['Damaged archive entry: x', { content: ZEROS, claims: { uncompressedSize: 10 } }],
  ['Damaged archive entry: x', { content: 'short', claims: { uncompressedSize: 6_000_000 } }],
  ['Archive entry is too large: x', { content: 'short', claims: { uncompressedSize: 4_000_000_000 } }],
  ['Damaged archive entry: x', { content: 'changed', claims: { crc: 1 } }],
  ['Unexpected end of archive', { content: 'text', claims: { localHeaderOffset: 4_000_000_000 } }],
  ['Malformed local header for x', { content: 'text', claims: { localHeaderOffset: 1 } }],
  ['Malformed central directory', { content: 'text', claims: { uncompressedSize: 0xffffffff } }],
  ['Unsupported compression method 12 for x', { content: 'text', method: 12 }],
])('%s: %j', async (message, part) => {
  await expect(readAll(buildZip([{ name: 'x', ...part }]))).rejects.toThrow(message);
});

test('a false length costs no memory', async () => {
  const archive = buildZip([{ name: 'x', content: 'text', claims: { compressedSize: 4_000_000_000 } }]);
  // Set after the archive is built, so that only the reader's allocations count.
  const allocate = vi.spyOn(Buffer, 'alloc');
  await expect(readAll(archive)).rejects.toThrow('Unexpected end of archive');
  // The largest one allowed is the tail searched for the end record, which for so small an archive
  // is the whole file.
  expect(Math.max(...allocate.mock.calls.map(([bytes]) => bytes))).toBeLessThanOrEqual(archive.length);
  allocate.mockRestore();
});

test('a checksum of 0 means that the writer left it out', async () => {
  // Only the checksum is excused; the size is still compared.
  expect(await readAll(buildZip([{ name: 'x', content: 'text', claims: { crc: 0 } }]))).toEqual({
    x: 'text',
  });
});

const sound = buildZip([{ name: 'x', content: 'text' }]);
const endAt = sound.length - 22;
/**
 * A valid signature with zeros behind it, 20 bytes in all. It points to position 0, where no ZIP64
 * end record stands.
 */
const falseLocator = Buffer.concat([Buffer.from('PK\x06\x07'), Buffer.alloc(16)]);

// The only directory record takes 46 bytes and a name of one, so it starts at `endAt - 47`, and
// its flags are 8 bytes further. The directory size becomes 0xf0fffff0: far beyond the file, yet
// not the full value that would call for ZIP64.
test.each<[string, Buffer]>([
  ['Not a ZIP archive: no end-of-central-directory record', Buffer.from('no archive at all, only a text')],
  ['Not a ZIP archive: no end-of-central-directory record', Buffer.alloc(0)],
  [
    'Malformed central directory',
    Buffer.concat([sound.subarray(0, endAt), falseLocator, sound.subarray(endAt)]),
  ],
  ['Archive entry is locked with a password: x', changed(endAt - 47 + 8, 1)],
  ['Unexpected end of archive', changed(endAt + 12, 0xf0, 0xff, 0xff, 0xf0)],
  ['Malformed central directory', changed(endAt - 47, 0)],
])('a damaged archive is refused: %s', async (message, bytes) => {
  await expect(readAll(bytes)).rejects.toThrow(message);
});

function changed(position: number, ...bytes: number[]): Buffer {
  // The table is made before its tests run and its cases share `sound`, so each needs a copy.
  const copy = Buffer.from(sound);
  copy.set(bytes, position);
  return copy;
}

test.each([
  ['UTF-8, of which nobody says that it is', Buffer.from('été.txt'), 'été.txt'],
  ['the letters of old programs', Buffer.from('\x82t\x82.txt', 'latin1'), 'été.txt'],
  ['Japanese letters', Buffer.from('\x8E\xCA\x90\x5E.jpg', 'latin1'), '写真.jpg'],
  [
    'Japanese letters that look European',
    Buffer.from('\x83X\x83N\x83\x8A\x81[\x83\x93.png', 'latin1'),
    'スクリーン.png',
  ],
])('a name is read in %s', async (_title, name, expected) => {
  // The placeholder has as many bytes as the real name, nine for the first case, so the lengths in
  // the headers stay right.
  const bytes = buildZip([{ name: 'x'.repeat(name.length), content: 'text' }]);
  // The last match is the name in the directory, the one that the reader shows.
  bytes.set(name, bytes.lastIndexOf('x'.repeat(name.length)));
  expect((await openZip(bytes)).entries.map((entry) => entry.name)).toEqual([expected]);
});
