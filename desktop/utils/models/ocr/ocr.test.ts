/*
 * Runs the text recognition with its real engine, on a stored screenshot and on blank pictures
 * drawn here. The tests share one service, ended after the last of them, so that they need not
 * each wait for a start. Those that need a smaller limit, a folder without language data or an
 * engine to end create a service of their own.
 */
import { readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp, { type Sharp } from 'sharp';
import { afterAll, expect, test } from 'vitest';
import { createOcr } from './ocr.js';

const FERRY = 'The ferry to Kestrel Bay leaves at 14:30 from pier 7.\nTickets cost 12.50 euros each.';

const screenshot = await readFile(join(import.meta.dirname, 'fixtures', 'message.png'));
const blank = await draw(300, 200);
const ocr = createOcr(() => {});
afterAll(() => ocr.terminate());

function draw(width: number, height: number): Promise<Buffer> {
  return sharp({ create: { width, height, channels: 3, background: 'white' } })
    .png()
    .toBuffer();
}

const toDataUrl = (image: Buffer) => `data:image/png;base64,${image.toString('base64')}`;

// The sideways photo has its pixels turned a quarter to the left, and orientation 6 asks for the
// turn back, so it reads only if that is honoured. A width of 3600 is above the 3000 at which
// `sharpenText` starts to shrink.
test.each<[string, (image: Sharp) => Sharp]>([
  ['a screenshot', (image) => image.png()],
  ['a photo stored sideways', (image) => image.rotate(-90).withMetadata({ orientation: 6 }).jpeg()],
  ['white letters on black', (image) => image.negate().webp()],
  ['a very large picture', (image) => image.resize({ width: 3600 }).jpeg()],
])('reads %s', async (_, change) => {
  const result = await ocr.ocrBuffer(await change(sharp(screenshot)).toBuffer());
  // The two sentences of `FERRY` make 16 words; the other three come from the rest of the
  // screenshot.
  expect(result).toMatchObject({ ok: true, preprocessed: true, wordCount: 19 });
  expect(result.text).toContain(FERRY);
  expect(result.meanConfidence).toBeGreaterThan(80);
});

test('a model reads in each message what its pictures say, or that it cannot see them', async () => {
  const plain = { role: 'user', content: 'When does it leave?' };
  const image = (source: unknown) => ({ type: 'image', source });
  const question = { type: 'text', text: 'And this?' };
  // One picture for each way to give a source: base64 data, a bare data URL and a web address.
  // Nothing is fetched for the last: it has no comma, so all of it is decoded as base64, which
  // yields no picture.
  const pictures = {
    role: 'user',
    content: [
      image({ type: 'base64', data: screenshot.toString('base64') }),
      question,
      image(toDataUrl(blank)),
      image({ url: 'https://example.org/ferry.png' }),
    ],
  };
  // A deep copy, to show at the end that the caller's message was not altered.
  const sent = structuredClone(pictures);
  const { messages, ...result } = await ocr.ocrMessages([plain, pictures]);
  expect(result).toEqual({ used: true, blocks: 3, meanConfidence: expect.any(Number), engineFailed: false });
  expect(messages[0]).toBe(plain);
  expect(messages[1]).toEqual({
    role: 'user',
    content: [
      { type: 'text', text: expect.stringContaining(FERRY) },
      question,
      { type: 'text', text: expect.stringContaining('found no readable text') },
      { type: 'text', text: expect.stringContaining('could not process it') },
    ],
  });
  // Only one picture held text, so the mean over the list is the very figure quoted in its block.
  expect(JSON.stringify(messages)).toContain(`on-device OCR ~${result.meanConfidence}% confidence;`);
  expect(pictures).toEqual(sent);
});

test('refuses what would take too much memory, before anything is decoded', async () => {
  // One byte below the picture's size, since a picture of exactly the limit is let through.
  const small = createOcr(() => {}, { maxImageBytes: blank.length - 1 });
  expect(await small.ocrDataUrl(toDataUrl(blank))).toMatchObject({
    ok: false,
    error: `image is too large (${blank.length} bytes; limit ${blank.length - 1} bytes)`,
  });
  // 8000 × 6000 makes 48,000,000 pixels, above the limit of 41,943,040, though a plain white PNG
  // is a small file.
  const wide = await ocr.ocrBuffer(await draw(8000, 6000));
  expect(wide.error).toBe('Image exceeds decoded-pixel limit (41943040)');
  // The size is checked before an engine is asked for, so the refused picture has started none.
  expect(small.isReady()).toBe(false);
});

test('without its language data the engine is unavailable, and neither hangs nor ends the application', async () => {
  const broken = createOcr(() => {}, { langPath: tmpdir() });
  // Both wait for the same engine; the third tries another.
  const [first, second] = await Promise.all([broken.ocrBuffer(blank), broken.ocrBuffer(blank)]);
  expect([first.error, second.error, (await broken.ocrBuffer(blank)).error]).toEqual(
    Array(3).fill(expect.stringMatching(/^OCR engine unavailable: .*ENOENT/)),
  );
  const picture = { type: 'image', source: { type: 'base64', data: blank.toString('base64') } };
  const { engineFailed } = await broken.ocrMessages([{ role: 'user', content: [picture] }]);
  expect(engineFailed).toBe(true);
  expect(await broken.warm()).toBe(false);
});

test('an ended engine answers whoever still waits, and the next picture starts another', async () => {
  const ending = createOcr(() => {});
  expect(await ending.warm()).toBe(true);
  // Not awaited: this reading already holds its engine when `terminate` ends it, so it must fail
  // and not move on to a new one.
  const waiting = ending.ocrBuffer(screenshot);
  await ending.terminate();
  expect(ending.isReady()).toBe(false);
  expect(await waiting).toMatchObject({ ok: false });
  expect(await ending.ocrBuffer(screenshot)).toMatchObject({ ok: true });
  await ending.terminate();
});
