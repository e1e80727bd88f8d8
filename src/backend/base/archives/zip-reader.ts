import { open } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';
import { promisify } from 'node:util';
import { crc32, createInflateRaw, inflateRaw } from 'node:zlib';
import { type OpenFile, readCentralDirectory, readExactly, type ZipEntry } from './zip-directory.js';

export { readCentralDirectory, type ZipEntry };

export type ZipArchive = {
  /** In the order of the archive's directory. */
  entries: ZipEntry[];
  /** The whole content. Refuses what unpacks to more than `maxBytes`, since a few kilobytes can hold gigabytes. */
  read(entry: ZipEntry, maxBytes?: number): Promise<Buffer>;
  /** The same for an entry of any size. Fails at the end when the content is not what was stored. */
  stream(entry: ZipEntry): AsyncIterable<Buffer>;
  /** Must be called, also after a failed `read`. */
  close(): Promise<void>;
};

const LOCAL_HEADER = { signature: 0x04034b50, length: 30 };
const STREAM_CHUNK_BYTES = 2 ** 18;
const MAX_WHOLE_BYTES = 64 * 2 ** 20;

const inflate = promisify(inflateRaw) as (
  data: Buffer,
  options: { maxOutputLength: number },
) => Promise<Buffer>;

/**
 * Opens a ZIP archive, given by its path or its bytes. Only the directory at its end says how long an entry is, since many
 * archives are written as a stream. The ZIP64 form is read, too, for what is beyond 4 GB or 65,534 files.
 */
export async function openZip(source: string | Buffer): Promise<ZipArchive> {
  if (typeof source !== 'string') return openFile(readFromMemory(source), source.length, async () => {});
  const file = await open(source);
  const close = () => file.close().catch(() => {});
  try {
    return await openFile(file, (await file.stat()).size, close);
  } catch (error) {
    await close();
    throw error;
  }
}

async function openFile(file: OpenFile, size: number, close: () => Promise<void>): Promise<ZipArchive> {
  return {
    entries: await readCentralDirectory(file, size),
    read: (entry, maxBytes) => readEntry(file, size, entry, maxBytes),
    stream: (entry) => streamEntry(file, size, entry),
    close,
  };
}

function readFromMemory(bytes: Buffer): OpenFile {
  return {
    read: async (target, offset, length, position) => ({
      bytesRead: bytes.copy(target, offset, position, position + length),
    }),
  };
}

export async function readEntry(
  file: OpenFile,
  fileSize: number,
  entry: ZipEntry,
  maxBytes = MAX_WHOLE_BYTES,
): Promise<Buffer> {
  // Stored entries take as much as they are long in the archive, whatever they claim.
  if (Math.max(entry.uncompressedSize, entry.method === 0 ? entry.compressedSize : 0) > maxBytes) {
    throw new Error(`Archive entry is too large: ${entry.name}`);
  }
  const dataOffset = await findData(file, fileSize, entry);
  if (entry.compressedSize === 0 && entry.uncompressedSize === 0) return Buffer.alloc(0);
  requireReadable(entry);
  const data = await readExactly(file, fileSize, dataOffset, entry.compressedSize);
  const content = entry.method === 0 ? data : await inflateEntry(data, entry);
  requireIntact(entry, content.length, crc32(content));
  return content;
}

async function* streamEntry(file: OpenFile, fileSize: number, entry: ZipEntry): AsyncGenerator<Buffer> {
  const dataOffset = await findData(file, fileSize, entry);
  if (entry.compressedSize === 0 && entry.uncompressedSize === 0) return;
  requireReadable(entry);
  const data = readInChunks(file, fileSize, dataOffset, entry.compressedSize);
  let size = 0;
  let crc = 0;
  for await (const chunk of entry.method === 0 ? data : inflateChunks(data)) {
    size += chunk.length;
    // A few kilobytes can inflate to gigabytes, so the declared size ends it and not the disk.
    if (size > entry.uncompressedSize) throw damagedEntry(entry);
    crc = crc32(chunk, crc);
    yield chunk;
  }
  requireIntact(entry, size, crc);
}

async function findData(file: OpenFile, fileSize: number, entry: ZipEntry): Promise<number> {
  const header = await readExactly(file, fileSize, entry.localHeaderOffset, LOCAL_HEADER.length);
  if (header.readUInt32LE() !== LOCAL_HEADER.signature) {
    throw new Error(`Malformed local header for ${entry.name}`);
  }
  // The name and extra field may be longer here than in the directory.
  return entry.localHeaderOffset + LOCAL_HEADER.length + header.readUInt16LE(26) + header.readUInt16LE(28);
}

function requireReadable({ method, name, isEncrypted }: ZipEntry): void {
  if (isEncrypted) throw new Error(`Archive entry is locked with a password: ${name}`);
  if (method !== 0 && method !== 8) throw new Error(`Unsupported compression method ${method} for ${name}`);
}

function requireIntact(entry: ZipEntry, size: number, crc: number): void {
  // Streaming writers may leave the directory's checksum at 0.
  const isIntact = size === entry.uncompressedSize && (entry.crc === 0 || crc === entry.crc);
  if (!isIntact) throw damagedEntry(entry);
}

async function* readInChunks(
  file: OpenFile,
  fileSize: number,
  position: number,
  length: number,
): AsyncGenerator<Buffer> {
  for (let done = 0; done < length; done += STREAM_CHUNK_BYTES) {
    yield await readExactly(file, fileSize, position + done, Math.min(STREAM_CHUNK_BYTES, length - done));
  }
}

async function* inflateChunks(data: AsyncIterable<Buffer>): AsyncGenerator<Buffer> {
  const inflater = createInflateRaw({ chunkSize: STREAM_CHUNK_BYTES });
  // A failure ends the inflater as well, whose reader below hears of it.
  pipeline(data, inflater).catch(() => {});
  yield* inflater;
}

async function inflateEntry(data: Buffer, entry: ZipEntry): Promise<Buffer> {
  try {
    // A few kilobytes can inflate to gigabytes, so the declared size ends it and not the memory.
    return await inflate(data, { maxOutputLength: Math.max(entry.uncompressedSize, 1) });
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ERR_BUFFER_TOO_LARGE') throw damagedEntry(entry);
    throw error;
  }
}

function damagedEntry(entry: ZipEntry): Error {
  return new Error(`Damaged archive entry: ${entry.name}`);
}
