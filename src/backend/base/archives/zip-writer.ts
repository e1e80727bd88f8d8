import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { promisify } from 'node:util';
import { constants, crc32, createDeflateRaw, deflateRaw } from 'node:zlib';

export type ZipSource = {
  /** The path inside the archive, with "/" between folders. */
  name: string;
  modifiedAt: Date;
  /** The file's rights, of which an archive keeps whether it is a program. */
  mode?: number;
  /** Small files come whole; of a larger one the size must be known, so that it gets fields that are wide enough. */
  content: Buffer | { size: number; stream: Readable };
};

type Written = { crc: number; compressedSize: number; size: number };

/** Speed over size: higher levels cost three times as long for a few percent. */
const LEVEL = constants.Z_BEST_SPEED;
const MAX_FIELD = 0xffffffff;
/** Below the largest number of a field, since what cannot be compressed grows a little. */
const MAX_PLAIN_SIZE = 0xf0000000;
const RECORDS_AT_ONCE = 500;

const deflate = promisify(deflateRaw) as (data: Buffer, options: { level: number }) => Promise<Buffer>;

/**
 * A ZIP archive as it is being made, for a file or an answer. Beyond 4 GB or 65,534 files it is in the ZIP64 form. It is
 * never held whole, and no step takes long, however many files there are: libraries keep all that they have packed until
 * the end, and then write its list in one go.
 */
export async function* writeZip(sources: AsyncIterable<ZipSource>): AsyncGenerator<Buffer> {
  const records: Buffer[] = [];
  let offset = 0;
  for await (const source of sources) {
    const { content } = source;
    const isZip64 = !Buffer.isBuffer(content) && content.size > MAX_PLAIN_SIZE;
    const header = localHeader(source, isZip64);
    let written: Written;
    if (Buffer.isBuffer(content)) {
      const data = await deflate(content, { level: LEVEL });
      written = { crc: crc32(content), compressedSize: data.length, size: content.length };
      yield Buffer.concat([header, data]);
    } else {
      yield header;
      written = yield* deflateStream(content.stream);
    }
    const descriptor = dataDescriptor(written, isZip64);
    yield descriptor;
    records.push(directoryRecord(source, written, offset));
    offset += header.length + written.compressedSize + descriptor.length;
  }

  const directoryOffset = offset;
  const count = records.length;
  while (records.length > 0) {
    const part = Buffer.concat(records.splice(0, RECORDS_AT_ONCE));
    offset += part.length;
    yield part;
  }
  yield endRecords({ count, offset: directoryOffset, size: offset - directoryOffset });
}

async function* deflateStream(source: Readable): AsyncGenerator<Buffer, Written> {
  const written = { crc: 0, compressedSize: 0, size: 0 };
  const deflater = createDeflateRaw({ level: LEVEL });
  const fed = pipeline(
    source,
    async function* measure(chunks: AsyncIterable<Buffer>) {
      for await (const chunk of chunks) {
        written.crc = crc32(chunk, written.crc);
        written.size += chunk.length;
        yield chunk;
      }
    },
    deflater,
  );
  // It ends the deflater as well, whose reader below hears of it.
  fed.catch(() => {});
  for await (const chunk of deflater) {
    written.compressedSize += chunk.length;
    yield chunk;
  }
  return written;
}

/** Without checksum and sizes, which follow the content. */
function localHeader(source: ZipSource, isZip64: boolean): Buffer {
  const name = Buffer.from(source.name);
  const extra = isZip64 ? sizesExtra([0, 0]) : Buffer.alloc(0);
  const header = Buffer.alloc(30);
  header.writeUInt32LE(0x04034b50);
  writeCommonFields(header, 4, source, isZip64);
  header.writeUInt32LE(isZip64 ? MAX_FIELD : 0, 18);
  header.writeUInt32LE(isZip64 ? MAX_FIELD : 0, 22);
  header.writeUInt16LE(name.length, 26);
  header.writeUInt16LE(extra.length, 28);
  return Buffer.concat([header, name, extra]);
}

function dataDescriptor({ crc, compressedSize, size }: Written, isZip64: boolean): Buffer {
  const descriptor = Buffer.alloc(isZip64 ? 24 : 16);
  descriptor.writeUInt32LE(0x08074b50);
  descriptor.writeUInt32LE(crc, 4);
  if (isZip64) {
    descriptor.writeBigUInt64LE(BigInt(compressedSize), 8);
    descriptor.writeBigUInt64LE(BigInt(size), 16);
  } else {
    descriptor.writeUInt32LE(compressedSize, 8);
    descriptor.writeUInt32LE(size, 12);
  }
  return descriptor;
}

function directoryRecord(source: ZipSource, written: Written, headerOffset: number): Buffer {
  const name = Buffer.from(source.name);
  const isZip64 = Math.max(written.size, written.compressedSize, headerOffset) >= MAX_FIELD;
  const extra = Buffer.concat([
    timeExtra(source.modifiedAt),
    ...(isZip64 ? [sizesExtra([written.size, written.compressedSize, headerOffset])] : []),
  ]);
  const record = Buffer.alloc(46);
  record.writeUInt32LE(0x02014b50);
  // Made on Unix, whose rights stand in the outer attributes.
  record.writeUInt16LE((3 << 8) | 45, 4);
  writeCommonFields(record, 6, source, isZip64);
  record.writeUInt32LE(written.crc, 16);
  record.writeUInt32LE(isZip64 ? MAX_FIELD : written.compressedSize, 20);
  record.writeUInt32LE(isZip64 ? MAX_FIELD : written.size, 24);
  record.writeUInt16LE(name.length, 28);
  record.writeUInt16LE(extra.length, 30);
  record.writeUInt32LE(((source.mode ?? 0o100644) << 16) >>> 0, 38);
  record.writeUInt32LE(isZip64 ? MAX_FIELD : headerOffset, 42);
  return Buffer.concat([record, name, extra]);
}

/** Version, flags, method and time lie side by side in both kinds of header. */
function writeCommonFields(header: Buffer, at: number, { modifiedAt }: ZipSource, isZip64: boolean): void {
  const { date, time } = dosTime(modifiedAt);
  header.writeUInt16LE(isZip64 ? 45 : 20, at);
  // Names are in UTF-8, and the sizes follow the content.
  header.writeUInt16LE(0x0808, at + 2);
  header.writeUInt16LE(8, at + 4);
  header.writeUInt16LE(time, at + 6);
  header.writeUInt16LE(date, at + 8);
}

function dosTime(moment: Date): { date: number; time: number } {
  const year = Math.min(Math.max(moment.getFullYear() - 1980, 0), 127);
  return {
    date: (year << 9) | ((moment.getMonth() + 1) << 5) | moment.getDate(),
    time: (moment.getHours() << 11) | (moment.getMinutes() << 5) | (moment.getSeconds() >> 1),
  };
}

/** The older field knows no time zone. */
function timeExtra(moment: Date): Buffer {
  const extra = Buffer.alloc(9);
  extra.writeUInt16LE(0x5455);
  extra.writeUInt16LE(5, 2);
  extra.writeUInt8(1, 4);
  extra.writeInt32LE(Math.min(Math.max(Math.floor(moment.getTime() / 1000), 0), 0x7fffffff), 5);
  return extra;
}

function sizesExtra(values: number[]): Buffer {
  const extra = Buffer.alloc(4 + 8 * values.length);
  extra.writeUInt16LE(0x0001);
  extra.writeUInt16LE(8 * values.length, 2);
  for (const [index, value] of values.entries()) extra.writeBigUInt64LE(BigInt(value), 4 + 8 * index);
  return extra;
}

function endRecords({ count, offset, size }: { count: number; offset: number; size: number }): Buffer {
  const isZip64 = count >= 0xffff || Math.max(offset, size) >= MAX_FIELD;
  const end = Buffer.alloc(22);
  end.writeUInt32LE(0x06054b50);
  end.writeUInt16LE(isZip64 ? 0xffff : count, 8);
  end.writeUInt16LE(isZip64 ? 0xffff : count, 10);
  end.writeUInt32LE(isZip64 ? MAX_FIELD : size, 12);
  end.writeUInt32LE(isZip64 ? MAX_FIELD : offset, 16);
  if (!isZip64) return end;

  const wide = Buffer.alloc(56);
  wide.writeUInt32LE(0x06064b50);
  wide.writeBigUInt64LE(44n, 4);
  wide.writeUInt16LE((3 << 8) | 45, 12);
  wide.writeUInt16LE(45, 14);
  wide.writeBigUInt64LE(BigInt(count), 24);
  wide.writeBigUInt64LE(BigInt(count), 32);
  wide.writeBigUInt64LE(BigInt(size), 40);
  wide.writeBigUInt64LE(BigInt(offset), 48);
  const locator = Buffer.alloc(20);
  locator.writeUInt32LE(0x07064b50);
  locator.writeBigUInt64LE(BigInt(offset + size), 8);
  locator.writeUInt32LE(1, 16);
  return Buffer.concat([wide, locator, end]);
}
