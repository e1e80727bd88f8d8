/**
 * Finds the format by its signature, then reads width and height from fixed places or, for JPEG,
 * by walking from segment to segment. No pixel is decoded, so the result is what the file claims,
 * and zero is passed on for the caller to judge. Data that ends too early shows itself as a
 * `RangeError` of the buffer, which becomes a message of its own.
 */
export type ImageDimensions = { width: number; height: number };

/** The size that a PNG, JPEG, WebP, GIF or BMP image declares. */
export function readImageDimensions(bytes: Uint8Array): ImageDimensions {
  // A view of the same memory without a copy; the offset counts, as the bytes may be part of a
  // larger buffer.
  const data = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  // Latin1 turns each byte into one character, so signatures with bytes above 0x7f compare
  // correctly.
  const format = FORMATS.find(
    ({ offset, signature }) => data.toString('latin1', offset, offset + signature.length) === signature,
  );
  if (!format) throw new Error('Image format is not supported');
  try {
    return format.read(data);
  } catch (error) {
    if (error instanceof RangeError) throw new Error('Image header is incomplete');
    throw error;
  }
}

const FORMATS: { offset: number; signature: string; read(data: Buffer): ImageDimensions }[] = [
  {
    offset: 0,
    signature: '\x89PNG\r\n\x1a\n',
    read: (data) => ({ width: data.readUInt32BE(16), height: data.readUInt32BE(20) }),
  },
  { offset: 0, signature: '\xff\xd8\xff', read: readJpeg },
  { offset: 8, signature: 'WEBP', read: readWebp },
  {
    offset: 0,
    signature: 'GIF8',
    read: (data) => ({ width: data.readUInt16LE(6), height: data.readUInt16LE(8) }),
  },
  { offset: 0, signature: 'BM', read: readBmp },
];

/** The size stands in the first frame header, behind any number of other segments. */
function readJpeg(data: Buffer): ImageDimensions {
  let position = 2;
  for (;;) {
    const marker = data.readUInt16BE(position);
    // Any number of 0xff bytes may fill the space before a marker, so this moves on by one byte
    // until the marker's second byte is something else.
    if (marker === 0xffff) {
      position += 1;
      continue;
    }
    // These three lie in the range of the frame markers but start no frame; 0xffc4, for one, holds
    // Huffman tables.
    const isFrame = marker >= 0xffc0 && marker <= 0xffcf && ![0xffc4, 0xffc8, 0xffcc].includes(marker);
    if (isFrame) return { height: data.readUInt16BE(position + 5), width: data.readUInt16BE(position + 7) };
    // At 0xffda the compressed data begins, and a frame header must have come before it.
    if (marker < 0xffc0 || marker === 0xffda) throw new Error('Image header is damaged');
    // The length counts its own two bytes but not the marker: a segment of length 16 at position 2
    // leads to 20. Each step moves forward, so damaged data ends the loop with a `RangeError` at
    // the latest.
    position += 2 + data.readUInt16BE(position + 2);
  }
}

function readWebp(data: Buffer): ImageDimensions {
  switch (data.toString('latin1', 12, 16)) {
    case 'VP8 ':
      // The size takes 14 bits; the upper two hold a scale.
      return { width: data.readUInt16LE(26) & 0x3fff, height: data.readUInt16LE(28) & 0x3fff };
    case 'VP8L': {
      const bits = data.readUInt32LE(21);
      // Stored less one, so 299 means 300. The mask also drops the sign bits that the shift may
      // bring in.
      return { width: (bits & 0x3fff) + 1, height: ((bits >> 14) & 0x3fff) + 1 };
    }
    case 'VP8X':
      return { width: data.readUIntLE(24, 3) + 1, height: data.readUIntLE(27, 3) + 1 };
    default:
      throw new Error('Image header is damaged');
  }
}

function readBmp(data: Buffer): ImageDimensions {
  const isOldHeader = data.readUInt32LE(14) === 12;
  if (isOldHeader) return { width: data.readUInt16LE(18), height: data.readUInt16LE(20) };
  // A negative height means that the rows are stored from the top.
  return { width: data.readInt32LE(18), height: Math.abs(data.readInt32LE(22)) };
}
