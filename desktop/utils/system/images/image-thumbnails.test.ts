/*
 * Makes thumbnails of images written to a temporary folder and checks their place, size, colours
 * and renewal. Other cases expect null, which means that the image is to be shown itself. The
 * tests share the folder and its `.thumbs`, so each uses file names of its own. Heights tell old
 * and new thumbnails apart: an image of 1024 × 512 gives 256, a square one 512.
 */
import { mkdir, mkdtemp, readFile, rename, rm, stat, symlink, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import { afterAll, expect, test } from 'vitest';
import { buildTestBmp } from './build-test-bmp.js';
import { ensureThumbnail, removeThumbnail } from './image-thumbnails.js';

const folder = await mkdtemp(join(tmpdir(), 'thumbnails-'));
afterAll(() => rm(folder, { recursive: true }));

function drawImage(width: number, height: number) {
  return sharp({ create: { width, height, channels: 3, background: 'teal' } });
}

async function save(name: string, content: Buffer | string) {
  const path = join(folder, name);
  await writeFile(path, content);
  return path;
}

// Heights follow the width and are rounded: 333 × 512 / 1000 = 170.5 gives 170, and 100 × 512 /
// 513 = 99.8 gives 100. A width of 513 is the smallest that gets a thumbnail. The ending in
// capitals is accepted and kept in the name.
test.each([
  [2048, 1536, 384],
  [1000, 333, 170],
  [513, 100, 100],
])('an image of %i × %i gets a thumbnail 512 wide and %i high', async (width, height, thumbHeight) => {
  const path = await save(`${width}.PNG`, await drawImage(width, height).png().toBuffer());
  const thumbPath = await ensureThumbnail(path);
  expect(thumbPath).toBe(join(folder, '.thumbs', `${width}.PNG.jpg`));
  expect(await sharp(thumbPath!).metadata()).toMatchObject({
    format: 'jpeg',
    width: 512,
    height: thumbHeight,
  });
});

test('a photo taken upright stays upright', async () => {
  // Orientation 6 turns the stored 1200 × 800 into 800 × 1200, so the height is 1200 × 512 / 800 =
  // 768.
  const photo = drawImage(1200, 800).withMetadata({ orientation: 6 }).jpeg();
  const thumbPath = await ensureThumbnail(await save('upright.jpg', await photo.toBuffer()));
  expect(await sharp(thumbPath!).metadata()).toMatchObject({ width: 512, height: 768 });
});

test('a thumbnail is made once, and anew when the image has changed', async () => {
  const path = await save('edited.png', await drawImage(1024, 512).png().toBuffer());
  // Both calls start before either has finished, so they meet in the queue for the same thumbnail.
  const thumbPaths = await Promise.all([ensureThumbnail(path), ensureThumbnail(path)]);
  expect(thumbPaths[0]).toBe(thumbPaths[1]);
  const thumbPath = thumbPaths[0]!;
  const { mtimeMs } = await stat(thumbPath);
  await ensureThumbnail(path);
  // An unchanged time shows that the file was not written again.
  expect((await stat(thumbPath)).mtimeMs).toBe(mtimeMs);

  await save('edited.png', await drawImage(1024, 1024).png().toBuffer());
  // Five seconds ahead, so that the image counts as newer than its thumbnail however coarse the
  // clock of the file system is.
  await utimes(path, new Date(), new Date(Date.now() + 5000));
  await ensureThumbnail(path);
  expect(await sharp(thumbPath).metadata()).toMatchObject({ height: 512 });
});

test('an older image under the name of a deleted one is shown itself', async () => {
  const older = await save('older.png', await drawImage(1024, 1024).png().toBuffer());
  const path = await save('reused.png', await drawImage(1024, 512).png().toBuffer());
  await ensureThumbnail(path);
  // Renaming keeps the old modification time, which lies before that of the thumbnail; the change
  // is seen by `ctime` alone.
  await rename(older, path);
  expect(await sharp((await ensureThumbnail(path))!).metadata()).toMatchObject({ height: 512 });
});

/** Two rows: dark blue above light green, so that swapped colours or rows show. */
test.each([1, 8, 24, 32] as const)('a bitmap of %i bits a pixel gets a thumbnail', async (bitsPerPixel) => {
  const bmp = buildTestBmp({
    width: 700,
    height: 700,
    bitsPerPixel,
    top: [10, 20, 90],
    bottom: [150, 240, 160],
  });
  const thumbPath = await ensureThumbnail(await save(`${bitsPerPixel}.bmp`, bmp));
  const { data } = await sharp(thumbPath!).raw().toBuffer({ resolveWithObject: true });
  // The first pixel is the upper left one and the last three bytes are the lower right one.
  const [top, bottom] = [data.subarray(0, 3), data.subarray(-3)];
  for (const [index, value] of [10, 20, 90].entries()) expect(Math.abs(top[index]! - value)).toBeLessThan(8);
  for (const [index, value] of [150, 240, 160].entries())
    expect(Math.abs(bottom[index]! - value)).toBeLessThan(8);
});

test('a folder of thumbnails that leads elsewhere is not used', async () => {
  const gallery = join(folder, 'gallery');
  const elsewhere = join(folder, 'elsewhere');
  await mkdir(gallery);
  await mkdir(elsewhere);
  await symlink(elsewhere, join(gallery, '.thumbs'));
  const path = await save(join('gallery', 'a.png'), await drawImage(900, 90).png().toBuffer());
  // Bears the very name the thumbnail would have and is newer than the image, so it would be
  // answered as up to date if the link were followed.
  await writeFile(join(elsewhere, 'a.png.jpg'), 'secret');
  expect(await ensureThumbnail(path)).toBeNull();
  expect(await readFile(join(elsewhere, 'a.png.jpg'), 'utf8')).toBe('secret');
});

const wide = await drawImage(1000, 10).png().toBuffer();
/**
 * A copy, so that `wide` stays intact for the other rows. Bytes 16 and 20 of a PNG hold width and
 * height, here 50 million pixels, over the limit of 41,943,040.
 */
const bomb = Buffer.from(wide);
bomb.writeUInt32BE(10_000, 16);
bomb.writeUInt32BE(5_000, 20);

// Each row stops at another point: 512 is not wider than a thumbnail, `.svg` is no supported
// ending, and the cut PNG still declares its 1000 pixels but fails in decoding. The last is a
// valid image with bytes appended, just over the size allowed for a source.
test.each([
  ['small.png', await drawImage(512, 900).png().toBuffer()],
  ['drawing.svg', '<svg xmlns="http://www.w3.org/2000/svg" width="900" height="900"/>'],
  ['damaged.png', 'no image'],
  ['cut-short.png', wide.subarray(0, 60)],
  ['bomb.png', bomb],
  ['cut-short.bmp', buildTestBmp({ width: 700, height: 700, bitsPerPixel: 24 }).subarray(0, 5000)],
  ['huge.png', Buffer.concat([wide, Buffer.alloc(25 * 1024 * 1024)])],
])('%s is shown as it is', async (name, content) => {
  expect(await ensureThumbnail(await save(name, content))).toBeNull();
});

test('an image whose name is as long as names can be has no thumbnail, and can be deleted', async () => {
  // The folder has to exist, so that the length of the name is what fails: 251 + 4 = 255
  // characters fit, but `.jpg` behind them makes 259.
  await mkdir(join(folder, '.thumbs'), { recursive: true });
  const path = await save(`${'a'.repeat(251)}.png`, await drawImage(600, 400).png().toBuffer());
  expect(await ensureThumbnail(path)).toBeNull();
  expect(await removeThumbnail(path)).toBe(false);
});
