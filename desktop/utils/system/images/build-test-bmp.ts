/**
 * Lays out a bitmap byte by byte in one buffer: a 54-byte header, a palette if a pixel has at most
 * 8 bits, then the rows. With such a palette a pixel is an index, 0 for the upper colour and 1 for
 * the lower; otherwise it holds the colour itself, as blue, green, red.
 */
type Color = [red: number, green: number, blue: number];

/** An uncompressed bitmap with one colour in its upper and another in its lower half. */
export function buildTestBmp(options: {
  width: number;
  height: number;
  bitsPerPixel: 1 | 8 | 24 | 32;
  top?: Color;
  bottom?: Color;
}): Buffer {
  const { width, height, bitsPerPixel, top = [0, 0, 0], bottom = [255, 255, 255] } = options;
  const palette =
    bitsPerPixel <= 8 ? Buffer.from([...toStored(top), 0, ...toStored(bottom), 0]) : Buffer.alloc(0);
  const start = 54 + palette.length;
  // Rows are padded to a multiple of four bytes: 700 pixels of 1 bit need 87.5 bytes and take 88.
  const rowLength = Math.ceil((width * bitsPerPixel) / 32) * 4;

  const file = Buffer.alloc(start + rowLength * height);
  file.write('BM');
  file.writeUInt32LE(start, 10);
  file.writeUInt32LE(40, 14);
  file.writeInt32LE(width, 18);
  file.writeInt32LE(height, 22);
  file.writeUInt16LE(bitsPerPixel, 28);
  palette.copy(file, 54);
  // The lowest row comes first.
  for (let row = 0; row < height; row += 1) {
    const isTop = row >= height / 2;
    const pixel = {
      1: [isTop ? 0 : 0xff],
      8: [isTop ? 0 : 1],
      24: toStored(isTop ? top : bottom),
      32: [...toStored(isTop ? top : bottom), 0],
    }[bitsPerPixel];
    file.fill(Buffer.from(pixel), start + row * rowLength, start + (row + 1) * rowLength);
  }
  return file;
}

function toStored([red, green, blue]: Color): number[] {
  return [blue, green, red];
}
