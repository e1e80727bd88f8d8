/*
 * Checks which image sources a Word export accepts, what it turns them into and how many fit into
 * one document. Most tests share one loader, which reads from a temporary folder and fetches
 * through a mock, so nothing touches the network. The files and pictures are made at the top level
 * because the tables of cases need them before any test runs. The last tests swap in their own
 * fetch or loader to check time limits and sizes.
 */
import { mkdir, mkdtemp, readFile, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import { afterAll, expect, test, vi } from 'vitest';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import type { SafeFetch } from '../../system/http/safe-fetch.js';
import { buildTestBmp } from '../../system/images/build-test-bmp.js';
import { createInternalImageReader } from '../../system/storage/internal-images.js';
import { loadBoundedExportImages } from './export-images.js';
import { createDocxImageLoader, type DocxImageLoader } from './image-loader.js';

const root = await mkdtemp(join(tmpdir(), 'images-'));
afterAll(() => rm(root, { recursive: true }));
await mkdir(join(root, 'images'));

const picture = sharp({ create: { width: 30, height: 20, channels: 3, background: 'teal' } });
const png = await picture.clone().png().toBuffer();
/**
 * Orientation 6 asks viewers to turn the picture by a quarter, so 30 by 20 is seen as 20 by 30.
 */
const jpeg = await picture.clone().jpeg().withMetadata({ orientation: 6 }).toBuffer();
// The blank, the brackets and the capital ending test how addresses are decoded and endings
// compared.
await writeFile(join(root, 'images', 'a (1).PNG'), png);
await writeFile(join(root, 'notes.txt'), 'private');
// The link's name ends like a picture, but it leads to a text file.
await symlink(join(root, 'notes.txt'), join(root, 'images', 'link.png'));

const outside = vi.fn<SafeFetch>();
const loader = createDocxImageLoader({
  safeFetch: outside,
  resolveInternalImage: createInternalImageReader({
    resolveStoragePath: async (_projectId, filePath) => resolveWithinRoot(root, filePath),
  }),
});
/**
 * Queues a single answer, so each load from the web needs its own call beforehand.
 */
const answer = (contentType: string, body: Buffer, statusCode = 200) =>
  outside.mockResolvedValueOnce({
    url: '',
    redirects: 0,
    statusCode,
    headers: { 'content-type': contentType },
    body,
  });
/**
 * The path goes in as it is, so each case decides for itself what is percent-encoded.
 */
const raw = (filePath: string, more = '') => `/api/fs/raw?filePath=${filePath}&projectId=profile${more}`;

test.each([raw('images%2Fa%20(1).PNG'), '/api/fs/raw?projectId=p&filePath=images%2Fa%20(1).PNG'])(
  '%s is an image of the profile',
  async (source) => {
    expect(await loader.load(source)).toMatchObject({ type: 'png', width: 30, height: 20 });
  },
);

// Most addresses here differ from an accepted one in a single point: an extra parameter, a bare
// slash, a lower-case escape, a plus for the blank. A missing file and the link have an acceptable
// form and fail only later, hence their other codes.
test.each([
  [raw('images%2Fa%20(1).PNG', '&thumbnail=1'), 'IMAGE_SOURCE_FORBIDDEN'],
  [raw('images/a%20(1).PNG'), 'IMAGE_SOURCE_FORBIDDEN'],
  [raw('images%2fa%20(1).PNG'), 'IMAGE_SOURCE_FORBIDDEN'],
  [raw('images%2Fa+(1).PNG'), 'IMAGE_SOURCE_FORBIDDEN'],
  [raw('images%2F..%2Fa.png'), 'IMAGE_SOURCE_FORBIDDEN'],
  [raw('%2Fa.png'), 'IMAGE_SOURCE_FORBIDDEN'],
  [raw('a.txt'), 'IMAGE_SOURCE_FORBIDDEN'],
  [raw('a.png').replace('profile', '..%2Fx'), 'IMAGE_SOURCE_FORBIDDEN'],
  [raw('missing.png'), 'IMAGE_NOT_FOUND'],
  [raw('images%2Flink.png'), 'IMAGE_TYPE_FORBIDDEN'],
  ['/api/settings', 'IMAGE_SOURCE_FORBIDDEN'],
  ['//a.org/a.png', 'IMAGE_SOURCE_FORBIDDEN'],
  ['file:///a.png', 'IMAGE_SOURCE_FORBIDDEN'],
  [`data:text/html;base64,${png.toString('base64')}`, 'IMAGE_SOURCE_FORBIDDEN'],
  ['data:image/png;base64,abc', 'INVALID_IMAGE_BYTES'],
])('%.80s is refused: %s', async (source, code) => {
  await expect(loader.load(source)).rejects.toMatchObject({ code });
  // The mock counts calls over the whole file and nothing here resets it, so these cases have to
  // run before those that fetch.
  expect(outside).not.toHaveBeenCalled();
});

test('images of the web are drawn anew, upright and without what they say about themselves', async () => {
  // Capitals and a parameter in the type must not matter.
  answer('Image/JPEG; charset=binary', jpeg);
  const photo = await loader.load('https://a.org/photo');
  expect(photo).toMatchObject({ type: 'jpg', width: 20, height: 30 });
  const { orientation, exif } = await sharp(photo.buffer).metadata();
  // Keys that are undefined count as absent for toEqual, so this demands that both are missing.
  expect({ orientation, exif }).toEqual({});
  for (const [type, body] of [
    ['gif', await picture.clone().gif().toBuffer()],
    ['webp', await picture.clone().webp().toBuffer()],
    ['bmp', buildTestBmp({ width: 30, height: 20, bitsPerPixel: 24 })],
  ] as const) {
    answer(`image/${type}`, body);
    expect(await loader.load('https://a.org/x')).toMatchObject({ type: 'png', width: 30, height: 20 });
  }
});

// The declared type is checked as well as the bytes: a real PNG sent as HTML is refused. The first
// 60 bytes hold the signature and header of a PNG but not the whole picture.
test.each([
  ['image/png', png, 404, 'IMAGE_FETCH_FAILED'],
  ['text/html', png, 200, 'IMAGE_TYPE_FORBIDDEN'],
  ['image/png', Buffer.from('<html>'), 200, 'INVALID_IMAGE_BYTES'],
  ['image/png', png.subarray(0, 60), 200, 'INVALID_IMAGE_BYTES'],
])('a web answer of %s is refused: %4$s', async (type, body, status, code) => {
  answer(type, body, status);
  await expect(loader.load('https://a.org/x')).rejects.toMatchObject({ code });
});

test('an image that never arrives is given up, and so are those after it', async () => {
  const signals: AbortSignal[] = [];
  // The promise never settles, even when aborted, so the loader itself has to stop waiting.
  const safeFetch: SafeFetch = (_url, { signal } = {}) => {
    signals.push(signal!);
    return new Promise(() => {});
  };
  const patient = createDocxImageLoader({ safeFetch });
  const sources = ['https://a.org/1', 'https://a.org/2'];
  expect(await loadBoundedExportImages(sources, patient, { timeoutMs: 50 })).toEqual(new Map());
  // One signal for two sources: the second was never requested, as the time for the whole batch
  // was over.
  expect(signals.map(({ aborted }) => aborted)).toEqual([true]);
  const hasty = createDocxImageLoader({ safeFetch, timeoutMs: 50 });
  await expect(hasty.load('https://a.org/1')).rejects.toMatchObject({ code: 'IMAGE_DEADLINE_EXCEEDED' });
});

const drawing =
  '<svg xmlns="http://www.w3.org/2000/svg" width="24" height="12"><rect width="9" height="9"/></svg>';

// Type and width follow from the content, not the name: PNG bytes in a file called .jpg stay PNG.
// The large photo has about 49 million pixels and comes out narrower.
test.each([
  ['drawing.svg', Buffer.from(drawing), 'png', 24],
  ['photo.avif', await picture.clone().avif().toBuffer(), 'png', 30],
  [
    'phone.heic',
    await readFile(join(import.meta.dirname, '../../system/images/fixtures/photo.heic')),
    'png',
    96,
  ],
  ['not-a.jpg', png, 'png', 30],
  [
    'large.jpg',
    await picture.clone().resize(8064, 6048, { kernel: 'nearest' }).jpeg().toBuffer(),
    'jpg',
    1950,
  ],
])('%s is in a document as the editor shows it', async (name, file, type, width) => {
  await writeFile(join(root, name), file);
  expect(await loader.load(raw(name))).toMatchObject({ type, width });
});

test('a document holds all its images, each once, and makes them smaller where they are many', async () => {
  const load = vi.fn<DocxImageLoader['load']>(async (source) => ({
    buffer: Buffer.alloc(Number(source.split('-')[0]) * 2 ** 20),
    type: 'png',
    width: 1,
    height: 1,
  }));
  const sources = ['9-a', '9-b', '', '9-b', '9-c', '9-d', '4-e'];
  const images = await loadBoundedExportImages(sources, { load });
  // Three of 9 make 27 MiB; a fourth would make 36 and is left out, but 4 more still fit within
  // 32. The empty source and the repeated one are not loaded, which leaves five calls.
  expect([...images.keys()]).toEqual(['9-a', '9-b', '9-c', '4-e']);
  expect(load).toHaveBeenCalledTimes(5);
  const many = await loadBoundedExportImages(
    Array.from({ length: 64 }, (_, index) => `0-${index}`),
    { load },
  );
  expect(many.size).toBe(64);
  // 32 MiB shared by 64 images is 512 KiB each, below the usual 1 MiB.
  expect(load).toHaveBeenLastCalledWith('0-63', { maxBytes: 2 ** 19 });
});
