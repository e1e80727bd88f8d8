import { crc32, deflateRawSync } from 'node:zlib';

export type ZipPart = {
  name: string;
  content?: string | Buffer;
  /** 0 stores, 8 deflates. */
  method?: number;
  /** What the directory claims, where that is to be false. */
  claims?: { compressedSize?: number; uncompressedSize?: number; crc?: number; localHeaderOffset?: number };
  /** Bytes of extra field that only the local header has. */
  localExtra?: number;
};

/**
 * An archive with any fault a test needs. Like a streamed one, it has no sizes in its local headers. Archives
 * without faults are better made by the library that writes the backups.
 */
export function buildZip(parts: ZipPart[], { comment = '' } = {}): Buffer {
  const locals: Buffer[] = [];
  const records: Buffer[] = [];
  let offset = 0;
  for (const { name, content = '', method = 8, claims = {}, localExtra = 0 } of parts) {
    const nameBytes = Buffer.from(name);
    const plain = Buffer.from(content);
    const data = method === 8 && plain.length > 0 ? deflateRawSync(plain) : plain;

    const header = Buffer.alloc(30);
    header.writeUInt32LE(0x04034b50);
    header.writeUInt16LE(method, 8);
    header.writeUInt16LE(nameBytes.length, 26);
    header.writeUInt16LE(localExtra, 28);
    const local = Buffer.concat([header, nameBytes, Buffer.alloc(localExtra), data]);
    locals.push(local);

    const record = Buffer.alloc(46);
    record.writeUInt32LE(0x02014b50);
    record.writeUInt16LE(method, 10);
    record.writeUInt32LE(claims.crc ?? crc32(plain), 16);
    record.writeUInt32LE(claims.compressedSize ?? data.length, 20);
    record.writeUInt32LE(claims.uncompressedSize ?? plain.length, 24);
    record.writeUInt16LE(nameBytes.length, 28);
    record.writeUInt32LE(claims.localHeaderOffset ?? offset, 42);
    records.push(record, nameBytes);
    offset += local.length;
  }
  const directory = Buffer.concat(records);
  const end = Buffer.alloc(22);
  end.writeUInt32LE(0x06054b50);
  end.writeUInt16LE(parts.length, 8);
  end.writeUInt16LE(parts.length, 10);
  end.writeUInt32LE(directory.length, 12);
  end.writeUInt32LE(offset, 16);
  end.writeUInt16LE(comment.length, 20);
  return Buffer.concat([...locals, directory, end, Buffer.from(comment)]);
}
