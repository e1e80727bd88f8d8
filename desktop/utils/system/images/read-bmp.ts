/** Pixels row by row from the top, three bytes each: red, green, blue. */
type RawPixels = { width: number; height: number; data: Buffer };

const PLAIN = 0;
const BIT_FIELDS = 3;
const FILE_HEADER_LENGTH = 14;

/**
 * Reads the bitmaps that programs write today: uncompressed, with a palette or with 24 or 32 bits a pixel. Throws at
 * any other. The caller has checked the size that the header declares.
 */
export function readBmp(file: Buffer): RawPixels {
  const headerLength = file.readUInt32LE(14);
  const width = file.readInt32LE(18);
  const storedHeight = file.readInt32LE(22);
  const height = Math.abs(storedHeight);
  const bitsPerPixel = file.readUInt16LE(28);
  const compression = file.readUInt32LE(30);
  const isReadable =
    headerLength >= 40 &&
    [1, 4, 8, 24, 32].includes(bitsPerPixel) &&
    (compression === PLAIN || (compression === BIT_FIELDS && hasUsualOrder(file)));
  if (!isReadable) throw new Error('Bitmap format is not supported');

  const start = file.readUInt32LE(10);
  // Rows are padded to four bytes.
  const rowLength = Math.ceil((width * bitsPerPixel) / 32) * 4;
  if (start + rowLength * height > file.length) throw new Error('Bitmap is incomplete');
  const palette = file.subarray(FILE_HEADER_LENGTH + headerLength, start);

  const data = Buffer.alloc(width * height * 3);
  let target = 0;
  for (let y = 0; y < height; y += 1) {
    const row = start + rowLength * (storedHeight < 0 ? y : height - 1 - y);
    for (let x = 0; x < width; x += 1) {
      const isDirect = bitsPerPixel >= 24;
      const colors = isDirect ? file : palette;
      const source = isDirect ? row + (x * bitsPerPixel) / 8 : readIndex(file, row, x, bitsPerPixel) * 4;
      data[target] = colors[source + 2] ?? 0;
      data[target + 1] = colors[source + 1] ?? 0;
      data[target + 2] = colors[source] ?? 0;
      target += 3;
    }
  }
  return { width, height, data };
}

/** Several pixels may share a byte, the first in its highest bits. */
function readIndex(file: Buffer, row: number, x: number, bitsPerPixel: number): number {
  const bit = x * bitsPerPixel;
  const byte = file[row + (bit >> 3)] ?? 0;
  return (byte >> (8 - bitsPerPixel - (bit & 7))) & (2 ** bitsPerPixel - 1);
}

/** Blue, green, red, as in a bitmap without fields of its own. */
function hasUsualOrder(file: Buffer): boolean {
  return (
    file.readUInt16LE(28) === 32 &&
    file.readUInt32LE(54) === 0xff0000 &&
    file.readUInt32LE(58) === 0xff00 &&
    file.readUInt32LE(62) === 0xff
  );
}
