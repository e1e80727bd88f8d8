import { type FileHandle, open } from 'node:fs/promises';

export type HeaderEntry = {
  key: string;
  /** Missing for lists, which may have hundreds of thousands of words, and for very long texts. */
  value?: string | number;
};

const MAGIC = 'GGUF';
const VERSIONS = [2, 3];
const READ_BYTES = 256 * 1024;
const MAX_TEXT_BYTES = 1024 * 1024;

/** No type of weights takes less for each. */
const LEAST_BITS_PER_WEIGHT = 1;

/** The lengths of numbers, by the number that stands for their type. */
const NUMBER_BYTES: Record<number, number> = {
  ...{ 0: 1, 1: 1, 2: 2, 3: 2, 4: 4, 5: 4, 6: 4, 7: 1, 10: 8, 11: 8, 12: 8 },
};
const TEXT = 8;
const LIST = 9;

/**
 * What a model file says of itself, entry by entry, and then throws unless all of its header is sound: whoever believes the
 * counts of a damaged one reads on for ever behind its end.
 */
export async function* readHeader(
  path: string,
  { maxBytes = Number.POSITIVE_INFINITY } = {},
): AsyncGenerator<HeaderEntry> {
  const file = await open(path);
  try {
    const { size } = await file.stat();
    const cursor = createCursor(file, Math.min(size, maxBytes));
    if (size < MAGIC.length || (await cursor.readText(MAGIC.length)) !== MAGIC) {
      throw new Error('This file is no model: it does not begin like a GGUF file.');
    }
    const version = await cursor.readNumber(4);
    if (!VERSIONS.includes(version)) throw new Error(`This GGUF file is of an unknown version: ${version}.`);
    const tensorCount = await cursor.readNumber(8);
    const entryCount = await cursor.readNumber(8);
    for (let entry = 0; entry < entryCount; entry++) {
      const key = await cursor.readText(await cursor.readNumber(8));
      yield { key, value: await readValue(cursor, await cursor.readNumber(4)) };
    }
    let end = 0;
    for (let tensor = 0; tensor < tensorCount; tensor++) end = Math.max(end, await readTensorEnd(cursor));
    // Behind the header come the weights, of which a copy that broke off lacks some.
    if (cursor.getPosition() + end > size) refuseDamaged();
  } finally {
    await file.close();
  }
}

/** Rejects where `readHeader` would throw. */
export async function checkHeader(path: string): Promise<void> {
  for await (const _entry of readHeader(path)) {
    // To its end, which is what counts here.
  }
}

/** Numbers are read as whole ones. */
async function readValue(cursor: Cursor, type: number): Promise<string | number | undefined> {
  if (type === TEXT) {
    const length = await cursor.readNumber(8);
    if (length <= MAX_TEXT_BYTES) return cursor.readText(length);
    cursor.skip(length);
  } else if (type === LIST) await skipList(cursor);
  else return cursor.readNumber(bytesOf(type));
}

async function skipList(cursor: Cursor): Promise<void> {
  const type = await cursor.readNumber(4);
  const count = await cursor.readNumber(8);
  if (type === TEXT) await cursor.skipTexts(count);
  else if (type === LIST) for (let item = 0; item < count; item++) await skipList(cursor);
  else cursor.skip(count * bytesOf(type));
}

/** How far its weights reach at least, from the first of all. */
async function readTensorEnd(cursor: Cursor): Promise<number> {
  await cursor.skipTexts(1);
  const dimensions = await cursor.readNumber(4);
  let weights = 1;
  for (let dimension = 0; dimension < dimensions; dimension++) weights *= await cursor.readNumber(8);
  cursor.skip(4);
  return (await cursor.readNumber(8)) + (weights * LEAST_BITS_PER_WEIGHT) / 8;
}

type Cursor = ReturnType<typeof createCursor>;

function createCursor(file: FileHandle, end: number) {
  let buffer = Buffer.alloc(0);
  /** Where the buffer begins in the file, and how much of it has been read. */
  let start = 0;
  let read = 0;

  function skip(count: number): void {
    if (start + read + count > end) refuseDamaged();
    read += count;
  }

  async function fetch(count: number): Promise<void> {
    if (start + read + count > end) refuseDamaged();
    if (read + count <= buffer.length) return;
    start += read;
    read = 0;
    buffer = Buffer.alloc(Math.min(Math.max(count, READ_BYTES), end - start));
    await file.read(buffer, 0, buffer.length, start);
  }

  async function readNumber(bytes: number): Promise<number> {
    await fetch(bytes);
    const value = bytes === 8 ? Number(buffer.readBigUInt64LE(read)) : buffer.readUIntLE(read, bytes);
    read += bytes;
    return value;
  }

  async function readText(length: number): Promise<string> {
    if (length > MAX_TEXT_BYTES) refuseDamaged();
    await fetch(length);
    read += length;
    return buffer.toString('utf8', read - length, read);
  }

  async function skipTexts(count: number): Promise<void> {
    for (let text = 0; text < count; text++) {
      if (read + 8 > buffer.length) await fetch(8);
      skip(8 + Number(buffer.readBigUInt64LE(read)));
    }
  }

  return { skip, readNumber, readText, skipTexts, getPosition: () => start + read };
}

function bytesOf(type: number): number {
  return NUMBER_BYTES[type] ?? refuseDamaged();
}

function refuseDamaged(): never {
  throw new Error('This GGUF file is damaged or not complete. Delete it, and download the model again.');
}
