/*
 * Reads single entries of a ZIP archive through one open file handle, without unpacking the rest.
 * Opening searches backwards for the end record, follows it to the central directory and parses
 * that into entries. Reading an entry goes to its local header, skips to the data behind it,
 * inflates that where needed and compares length and checksum. The bytes all come through
 * `readExactly`, so a range that reaches past the end of the file is an error and never a short
 * buffer. ZIP64 archives are refused.
 */
import { type FileHandle, open } from 'node:fs/promises';
import { promisify } from 'node:util';
import { crc32, inflateRaw } from 'node:zlib';

export type ZipEntry = {
  name: string;
  /** 0 is stored, 8 is deflate; entries of any other method are listed but cannot be read. */
  method: number;
  /**
   * CRC-32 of the content after inflating; 0 is taken as unknown and not compared.
   */
  crc: number;
  compressedSize: number;
  /**
   * Also the limit for inflating, so content that turns out longer is refused as damaged.
   */
  uncompressedSize: number;
  /**
   * Counted from the start of the file. It leads to the local header, not to the data.
   */
  localHeaderOffset: number;
};

export type ZipArchive = {
  /** In the order of the archive's directory. */
  entries: ZipEntry[];
  /**
   * Holds the whole entry in memory, and works only until `close` is called.
   */
  read(entry: ZipEntry): Promise<Buffer>;
  /** Must be called, also after a failed `read`. */
  close(): Promise<void>;
};

/**
 * Each length covers only the fixed part of a record; names, extra fields and comments follow it.
 * Signatures are compared as little-endian numbers: 0x06054b50 stands in the file as the bytes 50
 * 4b 05 06.
 */
const END_RECORD = { signature: 0x06054b50, length: 22 };
const ZIP64_LOCATOR = { signature: 0x07064b50, length: 20 };
const DIRECTORY_RECORD = { signature: 0x02014b50, length: 46 };
const LOCAL_HEADER = { signature: 0x04034b50, length: 30 };
const MAX_COMMENT_LENGTH = 0xffff;
/**
 * Node accepts less than 2 GiB for a single read, so larger data is fetched in steps of at most 1
 * GiB.
 */
const MAX_READ_BYTES = 2 ** 30;

const inflate = promisify(inflateRaw) as (
  data: Buffer,
  options: { maxOutputLength: number },
) => Promise<Buffer>;

/**
 * Random access through the central directory. Backups are written as a stream, so their local headers carry no
 * sizes; only the directory at the end says how long an entry is.
 */
export async function openZip(archivePath: string): Promise<ZipArchive> {
  const file = await open(archivePath, 'r');
  // A failure to close is swallowed, so that it cannot replace the error that led here.
  const close = () => file.close().catch(() => {});
  try {
    const { size } = await file.stat();
    const entries = await readCentralDirectory(file, size);
    return { entries, read: (entry) => readEntry(file, size, entry), close };
  } catch (error) {
    // The caller gets no archive in this case and so could not close the handle. After success it
    // stays open for `read`.
    await close();
    throw error;
  }
}

export async function readCentralDirectory(file: FileHandle, fileSize: number): Promise<ZipEntry[]> {
  const { position, record } = await findEndRecord(file, fileSize);
  // A ZIP64 locator would stand directly before the end record and take 20 bytes. With less room
  // than that there is none, and the position would become negative.
  if (position >= ZIP64_LOCATOR.length) {
    const locator = await readExactly(file, fileSize, position - ZIP64_LOCATOR.length, 4);
    if (locator.readUInt32LE() === ZIP64_LOCATOR.signature) throw zip64Archive();
  }
  const count = record.readUInt16LE(10);
  const directorySize = record.readUInt32LE(12);
  const directoryOffset = record.readUInt32LE(16);
  // The highest value of a field says that the real one stands in a ZIP64 record, so it must not
  // be used as a count, size or offset.
  if (count === 0xffff || isZip64(directorySize) || isZip64(directoryOffset)) throw zip64Archive();

  const directory = await readExactly(file, fileSize, directoryOffset, directorySize);
  const entries: ZipEntry[] = [];
  let offset = 0;
  // Stops at the count, or earlier when fewer than 46 bytes are left, because the parser reads the
  // fixed fields before it checks anything.
  while (entries.length < count && offset + DIRECTORY_RECORD.length <= directory.length) {
    const { entry, length } = parseDirectoryRecord(directory.subarray(offset));
    entries.push(entry);
    offset += length;
  }
  return entries;
}

export async function readEntry(file: FileHandle, fileSize: number, entry: ZipEntry): Promise<Buffer> {
  const header = await readExactly(file, fileSize, entry.localHeaderOffset, LOCAL_HEADER.length);
  if (header.readUInt32LE() !== LOCAL_HEADER.signature) {
    throw new Error(`Malformed local header for ${entry.name}`);
  }
  // Comes before the check of the method, so an empty entry can be read whatever its method is.
  if (entry.compressedSize === 0 && entry.uncompressedSize === 0) return Buffer.alloc(0);
  if (entry.method !== 0 && entry.method !== 8) {
    throw new Error(`Unsupported compression method ${entry.method} for ${entry.name}`);
  }
  // The name and extra field may be longer here than in the directory.
  const dataOffset =
    entry.localHeaderOffset + LOCAL_HEADER.length + header.readUInt16LE(26) + header.readUInt16LE(28);
  // With a header at 100, a name of 8 bytes and an extra field of 20, the data begins at 100 + 30
  // + 8 + 20 = 158.
  const data = await readExactly(file, fileSize, dataOffset, entry.compressedSize);
  const content = entry.method === 0 ? data : await inflateEntry(data, entry);
  // Streaming writers may leave the directory's checksum at 0.
  const isIntact =
    content.length === entry.uncompressedSize && (entry.crc === 0 || crc32(content) === entry.crc);
  if (!isIntact) throw damagedEntry(entry);
  return content;
}

async function inflateEntry(data: Buffer, entry: ZipEntry): Promise<Buffer> {
  try {
    // A few kilobytes can inflate to gigabytes, so the declared size ends it and not the memory.
    return await inflate(data, { maxOutputLength: Math.max(entry.uncompressedSize, 1) });
  } catch (error) {
    // More output than declared is reported like a wrong checksum. Too little output raises no
    // error here and is caught by the comparison of lengths in `readEntry`.
    if ((error as NodeJS.ErrnoException).code === 'ERR_BUFFER_TOO_LARGE') throw damagedEntry(entry);
    throw error;
  }
}

async function findEndRecord(
  file: FileHandle,
  fileSize: number,
): Promise<{ position: number; record: Buffer }> {
  // The comment behind the end record has a 16-bit length, so the record begins within the last
  // 65,535 + 22 = 65,557 bytes.
  const tailLength = Math.min(fileSize, MAX_COMMENT_LENGTH + END_RECORD.length);
  const tailStart = fileSize - tailLength;
  const tail = await readExactly(file, fileSize, tailStart, tailLength);
  // Starts at the last place where a whole record fits and takes the first match from the end. For
  // a file under 22 bytes the offset is negative at once, and the error below follows.
  for (let offset = tailLength - END_RECORD.length; offset >= 0; offset--) {
    if (tail.readUInt32LE(offset) === END_RECORD.signature) {
      return { position: tailStart + offset, record: tail.subarray(offset) };
    }
  }
  throw new Error('Not a ZIP archive: no end-of-central-directory record');
}

function parseDirectoryRecord(record: Buffer): { entry: ZipEntry; length: number } {
  const nameLength = record.readUInt16LE(28);
  // The step to the next record as well: a name of 10 bytes, no extra field and no comment give 46
  // + 10 = 56.
  const length = DIRECTORY_RECORD.length + nameLength + record.readUInt16LE(30) + record.readUInt16LE(32);
  if (record.readUInt32LE() !== DIRECTORY_RECORD.signature || length > record.length) {
    throw new Error('Malformed central directory');
  }
  const entry = {
    name: record.toString('utf8', DIRECTORY_RECORD.length, DIRECTORY_RECORD.length + nameLength),
    method: record.readUInt16LE(10),
    crc: record.readUInt32LE(16),
    compressedSize: record.readUInt32LE(20),
    uncompressedSize: record.readUInt32LE(24),
    localHeaderOffset: record.readUInt32LE(42),
  };
  if (isZip64(entry.compressedSize) || isZip64(entry.uncompressedSize) || isZip64(entry.localHeaderOffset)) {
    throw new Error(`ZIP64 entry is not supported: ${entry.name}`);
  }
  return { entry, length };
}

async function readExactly(
  file: FileHandle,
  fileSize: number,
  position: number,
  length: number,
): Promise<Buffer> {
  // Checked first: a false length in the archive must not make us allocate gigabytes.
  if (position + length > fileSize) throw unexpectedEnd();
  const buffer = Buffer.alloc(length);
  // A read may deliver fewer bytes than wanted, so it goes on from where the last one ended.
  for (let filled = 0; filled < length; ) {
    const wanted = Math.min(length - filled, MAX_READ_BYTES);
    const { bytesRead } = await file.read(buffer, filled, wanted, position + filled);
    // The file has become shorter since its size was taken; without this the loop would never end.
    if (bytesRead === 0) throw unexpectedEnd();
    filled += bytesRead;
  }
  return buffer;
}

function isZip64(value: number): boolean {
  return value === 0xffffffff;
}

function zip64Archive(): Error {
  return new Error('ZIP64 archives are not supported by this reader');
}

function unexpectedEnd(): Error {
  return new Error('Unexpected end of archive');
}

function damagedEntry(entry: ZipEntry): Error {
  return new Error(`Damaged archive entry: ${entry.name}`);
}
