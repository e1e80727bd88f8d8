/*
 * Runs the converter against a real HEIC photo, a drawn PNG and data that is no image, and
 * compares the JPEG or the error that comes out. The platform is passed in, so both the path with
 * and the one without the macOS tool run on any system that has a shell. A shell script called
 * `sips`, put first on the PATH, plays that tool. The temporary files of all tests lie in one
 * folder that is removed at the end.
 */
import { chmod, mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import sharp from 'sharp';
import { afterAll, afterEach, expect, test, vi } from 'vitest';
import { createHeicConverter } from './heic-converter.js';

const folder = await mkdtemp(join(tmpdir(), 'heic-'));
afterAll(() => rm(folder, { recursive: true }));
afterEach(() => vi.unstubAllEnvs());

/** 96 × 64 pixels, red on the left and blue on the right, in the strong colours (Display P3) of phones. */
const photo = await readFile(join(import.meta.dirname, 'fixtures', 'photo.heic'));
const picture = sharp({ create: { width: 30, height: 20, channels: 3, background: 'teal' } });
const png = await picture.png().toBuffer();

test('a photo of a phone becomes a JPEG of the same colours', async () => {
  const jpeg = await createHeicConverter().convert(photo);
  const { data, info } = await sharp(jpeg).raw().toBuffer({ resolveWithObject: true });
  expect(info).toMatchObject({ width: 96, height: 64 });
  // The raw data has three bytes a pixel, row after row, so the last pixel of the first row starts
  // at byte 95 × 3 = 285.
  const [left, right] = [data.subarray(0, 3), data.subarray(95 * 3, 96 * 3)];
  for (const [pixel, color] of [
    [left, [255, 0, 0]],
    [right, [0, 0, 255]],
  ] as const) {
    // JPEG is lossy, so the colours come back near their values, not equal to them.
    for (const [index, value] of color.entries()) expect(Math.abs(pixel[index]! - value)).toBeLessThan(12);
  }
});

test('an image of another kind under that name is converted too', async () => {
  const jpeg = await createHeicConverter().convert(png);
  expect(await sharp(jpeg).metadata()).toMatchObject({ format: 'jpeg', width: 30, height: 20 });
});

// Each limit lies just or far below what the input needs: the photo has 96 × 64 = 6144 pixels
// against 6143, the PNG 30 × 20 = 600 against 599.
test.each([
  [{ maxSourceBytes: 100 }, photo, 'HEIC source image exceeds 100 bytes'],
  [{ maxInputPixels: 96 * 64 - 1 }, photo, /pixel limit/],
  [{ maxInputPixels: 599 }, png, /pixel limit/],
  [{ maxOutputBytes: 100 }, photo, 'Converted image exceeds 100 bytes'],
])('with %j the conversion ends, also where another tool could go on', async (limits, bytes, message) => {
  const converter = createHeicConverter({ platform: 'darwin', tempRoot: folder, ...limits });
  await expect(converter.convert(bytes)).rejects.toThrow(message);
});

test.each([Buffer.from('no image'), photo.subarray(0, 500)])(
  'says that a file is no image',
  async (bytes) => {
    const converter = createHeicConverter({ platform: 'linux' });
    await expect(converter.convert(bytes)).rejects.toThrow(/^HEIC conversion failed \(image library: .+\)$/s);
  },
);

// `size` is the width that the script reports, and `end` is what it runs when asked for anything
// but the size. With the fixed height of 2000, a width of 90000 makes 180 million pixels, far over
// the default limit, while 30 makes 60,000.
test.skipIf(process.platform === 'win32').each([
  { name: 'converts', size: '30', end: 'cp "$FIXTURE" "$9"', error: null },
  { name: 'fails', size: '30', end: 'echo "cannot read" >&2; exit 1', error: /; sips: .*cannot read/s },
  { name: 'makes nothing', size: '30', end: 'true', error: /; sips: ENOENT/ },
  {
    name: 'meets a huge image',
    size: '90000',
    end: 'true',
    error: /; sips: Image exceeds decoded-pixel limit/,
  },
])('the system tool of macOS $name, and leaves no files', async ({ size, end, error }) => {
  // Kept apart from `tempRoot`, so that whatever is left there at the end comes from the
  // conversion.
  const tools = join(folder, 'tools');
  const tempRoot = join(folder, 'temporary');
  await mkdir(tools, { recursive: true });
  await mkdir(tempRoot, { recursive: true });
  const jpegPath = join(folder, 'converted.jpg');
  // A real JPEG is needed, since the converter reads the header of what the tool made before it
  // answers.
  const jpeg = await picture.jpeg().toBuffer();
  await writeFile(jpegPath, jpeg);
  const script = `#!/bin/sh\nif [ "$1" = -g ]; then echo "pixelWidth: ${size}"; echo "pixelHeight: 2000"; else ${end}; fi\n`;
  await writeFile(join(tools, 'sips'), script);
  await chmod(join(tools, 'sips'), 0o755);
  vi.stubEnv('PATH', `${tools}${delimiter}${process.env.PATH}`);
  vi.stubEnv('FIXTURE', jpegPath);

  // This text is no image, so the image library fails first and the system tool gets its turn.
  const conversion = createHeicConverter({ platform: 'darwin', tempRoot }).convert(
    Buffer.from('a rare kind'),
  );
  if (error) await expect(conversion).rejects.toThrow(error);
  else expect(await conversion).toEqual(jpeg);
  expect(await readdir(tempRoot)).toEqual([]);
});
