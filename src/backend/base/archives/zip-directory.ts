/*
 * Reads the list of files that stands at the end of a ZIP archive and turns it into entries. The
 * end record is searched first, then the ZIP64 records before it where there are any, and these
 * tell where the directory lies. The directory is then read in one piece and parsed record by
 * record, each record's length leading to the next. File access goes through one bounds-checked
 * read, so a false position or length ends in an error and not in a short buffer.
 */
import { createWorkSlices } from '../processes/work-slices.js';
import { readEntryName } from './entry-name.js';

export type ZipEntry = {
  name: string;
  /** 0 is stored, 8 is deflate; entries of any other method are listed but cannot be read. */
  method: number;
  crc: number;
  compressedSize: number;
  uncompressedSize: number;
  localHeaderOffset: number;
  /** Missing where the writer has left out the time with its zone. */
  modifiedAt?: Date;
  /** The file's rights; 0 where the writer knew none. */
  mode: number;
  /** Locked with a password: it is listed but cannot be read. */
  isEncrypted: boolean;
};

/** An archive's file, or its bytes in memory. */
export type OpenFile = {
  read(target: Buffer, offset: number, length: number, position: number): Promise<{ bytesRead: number }>;
};

/**
 * The lengths count only the fixed part of each record; names, extra fields and comments come on
 * top.
 */
const END_RECORD = { signature: 0x06054b50, length: 22 };
const ZIP64_LOCATOR = { signature: 0x07064b50, length: 20 };
const ZIP64_END = { signature: 0x06064b50, length: 56 };
const DIRECTORY_RECORD = { signature: 0x02014b50, length: 46 };
const ZIP64_EXTRA = 0x0001;
const TIME_EXTRA = 0x5455;
const UNICODE_PATH_EXTRA = 0x7075;
/**
 * The comment's length is a 16-bit field, so the end record begins at most 65,535 + 22 = 65,557
 * bytes before the end.
 */
const MAX_COMMENT_LENGTH = 0xffff;
const MAX_READ_BYTES = 2 ** 30;
/** Enough for some millions of files, whose list still fits into memory. */
const MAX_DIRECTORY_BYTES = 256 * 2 ** 20;

/** What the archive holds, as the list at its end tells. */
export async function readCentralDirectory(file: OpenFile, fileSize: number): Promise<ZipEntry[]> {
  const { count, size, offset: directoryOffset } = await findDirectory(file, fileSize);
  // A size beyond the file's own passes here when the file is small, and `readExactly` then
  // reports the unexpected end.
  if (Math.min(size, fileSize) > MAX_DIRECTORY_BYTES) throw new Error('The archive holds too many files');
  const directory = await readExactly(file, fileSize, directoryOffset, size);
  const entries: ZipEntry[] = [];
  const slices = createWorkSlices();
  let offset = 0;
  while (offset + DIRECTORY_RECORD.length <= directory.length) {
    // Macs count no further than 65,535 and then begin anew, so there may be more files than they tell.
    const isTold = entries.length < count;
    // Before the told count is reached, a wrong signature goes on to the parser, which throws;
    // after it, other bytes simply end the list.
    if (!isTold && directory.readUInt32LE(offset) !== DIRECTORY_RECORD.signature) break;
    if (slices.isOver()) await slices.next();
    const { entry, length } = parseDirectoryRecord(directory.subarray(offset));
    entries.push(entry);
    offset += length;
  }
  return entries;
}

async function findDirectory(
  file: OpenFile,
  fileSize: number,
): Promise<{ count: number; size: number; offset: number }> {
  const { position, record } = await findEndRecord(file, fileSize);
  if (position >= ZIP64_LOCATOR.length) {
    // The locator stands directly before the end record. Without its signature the plain 32-bit
    // record counts.
    const locator = await readExactly(file, fileSize, position - ZIP64_LOCATOR.length, ZIP64_LOCATOR.length);
    if (locator.readUInt32LE() === ZIP64_LOCATOR.signature) {
      const wide = await readExactly(file, fileSize, Number(locator.readBigUInt64LE(8)), ZIP64_END.length);
      if (wide.readUInt32LE() !== ZIP64_END.signature) throw malformedDirectory();
      const [count, size, offset] = [32, 40, 48].map((at) => Number(wide.readBigUInt64LE(at)));
      return { count: count!, size: size!, offset: offset! };
    }
  }
  const [count, size, offset] = [record.readUInt16LE(10), record.readUInt32LE(12), record.readUInt32LE(16)];
  // A full field points to a ZIP64 record, and none was found. The count is not tested, since
  // 65,535 may be a real number of files.
  if (isZip64(size) || isZip64(offset)) throw malformedDirectory();
  return { count, size, offset };
}

async function findEndRecord(
  file: OpenFile,
  fileSize: number,
): Promise<{ position: number; record: Buffer }> {
  // For a file of 100,000 bytes the tail starts at 34,443. Without a comment the first offset
  // tried is 65,535, which gives position 99,978, 22 before the end. A file under 22 bytes skips
  // the loop and is refused.
  const tailLength = Math.min(fileSize, MAX_COMMENT_LENGTH + END_RECORD.length);
  const tailStart = fileSize - tailLength;
  const tail = await readExactly(file, fileSize, tailStart, tailLength);
  for (let offset = tailLength - END_RECORD.length; offset >= 0; offset--) {
    if (tail.readUInt32LE(offset) === END_RECORD.signature) {
      return { position: tailStart + offset, record: tail.subarray(offset) };
    }
  }
  throw new Error('Not a ZIP archive: no end-of-central-directory record');
}

function parseDirectoryRecord(record: Buffer): { entry: ZipEntry; length: number } {
  const nameLength = record.readUInt16LE(28);
  const extraLength = record.readUInt16LE(30);
  const length = DIRECTORY_RECORD.length + nameLength + extraLength + record.readUInt16LE(32);
  // The caller guarantees only the 46 fixed bytes. The full length must be checked before slicing,
  // because `subarray` would silently shorten what runs past the end.
  if (record.readUInt32LE() !== DIRECTORY_RECORD.signature || length > record.length) {
    throw malformedDirectory();
  }
  const extraStart = DIRECTORY_RECORD.length + nameLength;
  const extra = readExtraFields(record.subarray(extraStart, extraStart + extraLength));
  const flags = record.readUInt16LE(8);
  // The rights are the upper 16 bits of the outer attributes. The unsigned shift matters:
  // 0x81ed0000 gives 0x81ed, which is 0o100755, where `>>` would give a negative number.
  const entry: ZipEntry = {
    name: readEntryName(record.subarray(DIRECTORY_RECORD.length, extraStart), {
      isUtf8: (flags & 0x0800) !== 0,
      unicodeField: extra.get(UNICODE_PATH_EXTRA),
    }),
    method: record.readUInt16LE(10),
    crc: record.readUInt32LE(16),
    compressedSize: record.readUInt32LE(20),
    uncompressedSize: record.readUInt32LE(24),
    localHeaderOffset: record.readUInt32LE(42),
    modifiedAt: readTime(extra.get(TIME_EXTRA)),
    mode: record.readUInt32LE(38) >>> 16,
    isEncrypted: (flags & 1) !== 0,
  };
  // In this order they stand in the wider field, as far as they are needed there.
  const wideFields = (['uncompressedSize', 'compressedSize', 'localHeaderOffset'] as const).filter((field) =>
    isZip64(entry[field]),
  );
  const wide = extra.get(ZIP64_EXTRA);
  // If only `compressedSize` and `localHeaderOffset` are full, 16 bytes are needed: the first
  // eight replace the size, the next eight the offset.
  if (wideFields.length > 0 && !(wide && wide.length >= 8 * wideFields.length)) throw malformedDirectory();
  for (const [index, field] of wideFields.entries()) {
    entry[field] = Number(wide!.readBigUInt64LE(8 * index));
  }
  return { entry, length };
}

function readExtraFields(extra: Buffer): Map<number, Buffer> {
  const fields = new Map<number, Buffer>();
  // Each field is an id, a length and its data. A false length is cut at the end of `extra`, so
  // users of a field must check its length themselves. Of two fields with the same id the later
  // one stays.
  for (let offset = 0; offset + 4 <= extra.length; ) {
    const end = offset + 4 + extra.readUInt16LE(offset + 2);
    fields.set(extra.readUInt16LE(offset), extra.subarray(offset + 4, end));
    offset = end;
  }
  return fields;
}

function readTime(field: Buffer | undefined): Date | undefined {
  // One byte of flags, whose lowest bit announces the modification time, then four bytes of signed
  // seconds since 1970.
  const hasTime = field && field.length >= 5 && (field[0]! & 1) === 1;
  return hasTime ? new Date(field.readInt32LE(1) * 1000) : undefined;
}

export async function readExactly(
  file: OpenFile,
  fileSize: number,
  position: number,
  length: number,
): Promise<Buffer> {
  // Checked first: a false length in the archive must not make us allocate gigabytes.
  if (position + length > fileSize) throw unexpectedEnd();
  const buffer = Buffer.alloc(length);
  // A read may bring fewer bytes than asked, so it repeats until the buffer is full. 2.5 GiB take
  // at least three reads.
  for (let filled = 0; filled < length; ) {
    const wanted = Math.min(length - filled, MAX_READ_BYTES);
    const { bytesRead } = await file.read(buffer, filled, wanted, position + filled);
    // The file has become shorter than `fileSize`; without this the loop would never end.
    if (bytesRead === 0) throw unexpectedEnd();
    filled += bytesRead;
  }
  return buffer;
}

function isZip64(value: number): boolean {
  return value === 0xffffffff;
}

function malformedDirectory(): Error {
  return new Error('Malformed central directory');
}

function unexpectedEnd(): Error {
  return new Error('Unexpected end of archive');
}
