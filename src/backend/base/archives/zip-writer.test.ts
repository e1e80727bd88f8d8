/*
 * Writes archives to a temporary file and reads them back with yauzl as well as with the project's
 * own reader, so that a mistake shared by writer and reader would still show. The tests use the
 * same path one after another, each replacing the archive before it.
 */
import { createWriteStream } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import { afterAll, expect, test } from 'vitest';
import { openPromise } from 'yauzl';
import { openZip } from './zip-reader.js';
import { writeZip, type ZipSource } from './zip-writer.js';

const folder = await mkdtemp(join(tmpdir(), 'zip-writer-'));
const archivePath = join(folder, 'archive.zip');
afterAll(() => rm(folder, { recursive: true }));

/**
 * The odd second is deliberate in effect: the older time field counts in steps of two and would
 * give 12:00:00, so equality needs the extra time field.
 */
const modifiedAt = new Date('2026-07-01T12:00:01Z');

async function write(sources: Iterable<ZipSource>): Promise<void> {
  await pipeline(writeZip(Readable.from(sources)), createWriteStream(archivePath));
}

test('other programs and our own reader find every file whole, also one that needs the wide fields', async () => {
  const text = 'many words '.repeat(100_000);
  // A stream can be read only once, so each source gets its own.
  const stream = () => Readable.from([Buffer.from(text)]);
  // The last source claims 5 GiB but brings 1,100,000 bytes. The claim alone selects the wide
  // header and descriptor, while the directory gets the measured sizes.
  await write([
    { name: 'notes/über.txt', modifiedAt, mode: 0o100755, content: Buffer.from('small') },
    { name: 'empty', modifiedAt, content: Buffer.alloc(0) },
    { name: 'large', modifiedAt, content: { size: text.length, stream: stream() } },
    { name: 'huge', modifiedAt, content: { size: 5 * 2 ** 30, stream: stream() } },
  ]);
  const expected = [
    ['notes/über.txt', 'small'],
    ['empty', ''],
    ['large', text],
    ['huge', text],
  ];

  const known = await openPromise(archivePath);
  const read: string[][] = [];
  for await (const entry of known.eachEntry()) {
    read.push([entry.fileName, String(await buffer(await known.openReadStreamPromise(entry)))]);
    expect(entry.getLastModDate()).toEqual(modifiedAt);
  }
  expect(read).toEqual(expected);

  const own = await openZip(archivePath);
  expect(own.entries[0]).toMatchObject({ modifiedAt, mode: 0o100755 });
  const streamed = own.entries.map(async (entry) => [
    entry.name,
    String(await buffer(Readable.from(own.stream(entry)))),
  ]);
  expect(await Promise.all(streamed)).toEqual(expected);
  await own.close();
});

test('more files than the first form of the format can count', async () => {
  // In 16 bits this number would wrap to 0, so the true count has to come from the ZIP64 record.
  const count = 65_536;
  const content = Buffer.alloc(0);
  await write(Array.from({ length: count }, (_, index) => ({ name: `${index}`, modifiedAt, content })));
  const archive = await openZip(archivePath);
  expect(archive.entries).toHaveLength(count);
  expect(archive.entries.at(-1)?.name).toBe(String(count - 1));
  await archive.close();
  const known = await openPromise(archivePath);
  expect(known.entryCount).toBe(count);
  known.close();
});

test('a source that fails on the way fails the archive', async () => {
  // Fails at the first read, when the entry's header may already be written; the error must pass
  // through the deflater to reach `write`.
  const stream = new Readable({ read: () => void stream.destroy(new Error('disk error')) });
  await expect(write([{ name: 'x', modifiedAt, content: { size: 5, stream } }])).rejects.toThrow(
    'disk error',
  );
});
