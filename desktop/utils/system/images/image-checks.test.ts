/*
 * Checks what is let through and what is refused before a picture is used: the text of an SVG, the
 * size that an image header declares, and the JPEG that a model receives. Most inputs are drawn by
 * the image library when the tests run; the bitmap header is written by hand and the HEIC photo is
 * read from a file. Many tables set a value exactly at a limit beside one just past it. The
 * refusals compare error texts, so rewording a message breaks them.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import sharp from 'sharp';
import { expect, test } from 'vitest';
import { assertBoundedImageDimensions, getBoundedImageDimensions } from './image-bounds.js';
import { preparePictureForModel } from './picture-for-model.js';
import { validateSvg } from './validate-svg.js';

const SCRIPT = 'inline <script> is not allowed';
const HANDLER = 'event handlers (on*) are not allowed';
const REMOTE = 'remote references (href / xlink:href to URLs) are not allowed';

// Many rows vary one forbidden thing by case, spacing, quotes or encoded characters, which a plain
// text search would miss. The euro signs show that the cap counts bytes: 100,000 characters of
// three bytes each make 300,000, above 262,144.
test.each([
  [undefined, 'svg is required'],
  ['  ', 'svg is required'],
  ['<?xml version="1.0"?><svg></svg>', 'svg must be a complete <svg> element'],
  ['<SVG></SVG>', 'svg must be a complete <svg> element'],
  [`<svg>${'€'.repeat(100_000)}</svg>`, 'svg too large (256KB cap)'],
  ['<svg><SCRIPT type="a">', SCRIPT],
  ['<svg><script/href="a">', SCRIPT],
  ['<svg onload = "a()">', HANDLER],
  ['<svg/onload=a()>', HANDLER],
  ['<svg width="1"onload=a()>', HANDLER],
  ['<svg><foreignobject>', '<foreignObject> is not allowed'],
  ['<svg><image href="//a.org/b.png"/>', REMOTE],
  ["<svg><image xlink:href = ' https://a.org/b.png'/>", REMOTE],
  ['<svg><image href=http://a.org/b.png />', REMOTE],
  ['<svg><a href="java\nscript:a()">', REMOTE],
  ['<svg><a href="&#x6A;avascript:a()">', REMOTE],
  ['<svg><rect style="fill: url( \'https://a.org/b\')"/>', REMOTE],
  ['<svg><style>@import "//a.org/b.css"</style>', REMOTE],
])('refuses %.60j: %s', (raw, error) => {
  expect(validateSvg(raw)).toEqual({ ok: false, error });
});

// Near misses that must pass: references within the drawing, `font` beside `on`, letters in base64
// that look like a handler, and an element whose name merely starts with "script". The last row
// has 10 + 262,128 + 6 = 262,144 bytes, exactly the cap.
test.each([
  '<svg xmlns="http://www.w3.org/2000/svg"><use href="#a"/><rect fill="url(#b)" font="c"/></svg>',
  '<svg><image href="data:image/png;base64,iVBORw0/onAB="/><text>Based on x</text><scripts/></svg>',
  // As large as can be, and the slowest that the patterns can meet.
  `<svg>href=${' '.repeat(256 * 1024 - 16)}</svg>`,
])('accepts %.60j, trimmed', (svg) => {
  // The added spaces and line break put the longest text over the cap, so the size has to be taken
  // after trimming.
  expect(validateSvg(`  ${svg}\n`)).toEqual({ ok: true, svg });
});

/**
 * Each test works on a clone, because the calls on a pipeline change it and would carry over into
 * the next test.
 */
const picture = sharp({ create: { width: 300, height: 200, channels: 3, background: 'red' } });

test.each(['png', 'jpeg', 'gif', 'webp'] as const)('reads the size of a %s image', async (format) => {
  const bytes = await picture.clone().toFormat(format).toBuffer();
  expect(getBoundedImageDimensions(bytes)).toEqual({ width: 300, height: 200 });
  // The image has 300 × 200 = 60,000 pixels, one more than this limit.
  expect(() => getBoundedImageDimensions(bytes, 59_999)).toThrow('Image exceeds decoded-pixel limit (59999)');
  // Nine bytes hold the signature of a PNG but not its size. For WebP even the signature, which
  // starts at byte 8, is cut, hence the two possible messages.
  expect(() => getBoundedImageDimensions(bytes.subarray(0, 9))).toThrow(/^Image (header|format) is/);
});

// These take other branches of the header reader: lossless WebP, WebP with an extended header, and
// a JPEG whose frame comes after an EXIF segment and has another marker.
test('reads the size of images in their rarer forms', async () => {
  const lossless = await picture.clone().webp({ lossless: true }).toBuffer();
  const withExif = await picture
    .clone()
    .withExif({ IFD0: { Artist: 'a' } })
    .webp()
    .toBuffer();
  const progressive = await picture
    .clone()
    .withExif({ IFD0: { Artist: 'a' } })
    .jpeg({ progressive: true })
    .toBuffer();
  const bmp = Buffer.alloc(54);
  bmp.write('BM');
  bmp.writeUInt32LE(40, 14);
  bmp.writeInt32LE(300, 18);
  // A bitmap stored from the top has a negative height, which must come back as 200.
  bmp.writeInt32LE(-200, 22);
  for (const bytes of [lossless, withExif, progressive, bmp]) {
    expect(getBoundedImageDimensions(bytes)).toEqual({ width: 300, height: 200 });
  }
});

// 8192 × 5120 is exactly the default limit of 41,943,040, which is still allowed; one more column
// is too much.
test.each([
  [{ width: 8192, height: 5120 }, undefined],
  [{ width: 8193, height: 5120 }, 'Image exceeds decoded-pixel limit (41943040)'],
  [{ width: 0, height: 5 }, 'Image dimensions are invalid'],
  [{ width: 1.5, height: 5 }, 'Image dimensions are invalid'],
  [{ width: 5 }, 'Image dimensions are invalid'],
])('%j: %s', (image, error) => {
  // An error object makes `toThrow` compare the whole message, where a string would match a part
  // of it.
  if (error) expect(() => assertBoundedImageDimensions(image)).toThrow(new Error(error));
  else expect(assertBoundedImageDimensions(image)).toEqual(image);
});

test('other data is refused', () => {
  expect(() => getBoundedImageDimensions('text')).toThrow('Image input must be a byte buffer');
  expect(() => getBoundedImageDimensions(Buffer.from('%PDF-1.7'))).toThrow('Image format is not supported');
});

// The sizes are those after turning and scaling: orientation 6 makes 200 × 300 of 300 × 200, and
// the drawing of 20 × 10 is expected to fill a width of 1568.
test.each([
  ['avif', await picture.clone().avif().toBuffer(), [300, 200]],
  ['tiff', await picture.clone().tiff().toBuffer(), [300, 200]],
  ['heic', await readFile(join(import.meta.dirname, 'fixtures', 'photo.heic')), [96, 64]],
  [
    'svg',
    Buffer.from('<?xml version="1.0"?><svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 20 10"/>'),
    [1568, 784],
  ],
  [
    'a photo on its side',
    await picture.clone().jpeg().withMetadata({ orientation: 6 }).toBuffer(),
    [200, 300],
  ],
])('models see %s as an upright JPEG', async (_kind, bytes, [width, height]) => {
  const { source } = await preparePictureForModel(bytes);
  const shown = await sharp(Buffer.from(source.data, 'base64')).metadata();
  expect([source.media_type, shown.width, shown.height]).toEqual(['image/jpeg', width, height]);
});

// 8064 × 6048 is 48,771,072 pixels, over the default limit, yet such a photo must be scaled down
// instead of refused: 6048 × 1568 / 8064 = 1176.
test('models get a photo of 48 megapixels in small', async () => {
  const photo = await picture.clone().resize(8064, 6048, { kernel: 'nearest' }).jpeg().toBuffer();
  const { source } = await preparePictureForModel(photo);
  expect(getBoundedImageDimensions(Buffer.from(source.data, 'base64'))).toEqual({
    width: 1568,
    height: 1176,
  });
});
