/*
 * Checks in a real browser which images reach a model, since scaling and encoding are done by the
 * browser's own canvas element. Both tests make files with sharp, serve them through stubbed
 * routes, catch the request to the chat route and measure the images found in it. The first sends
 * one message with all pictures attached, which have to be small; the second has pictures
 * described one at a time, which have to stay readable.
 */
import type { Route } from 'playwright-core';
import sharp from 'sharp';
import { expect, test, vi } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { GraphController } from '../controller/graph-controller.js';

/**
 * For the type checker alone: callbacks given to page.evaluate run in the browser, where the page
 * supplies openGraph.
 */
declare const window: { openGraph(): GraphController };

/**
 * Transparent black, so that a missing white background would show in the result. Even pixels also
 * compress to very little, whatever the sides.
 */
const draw = (width: number, height: number) =>
  sharp({ create: { width, height, channels: 4, background: '#00000000' } });
/**
 * Random pixels hardly compress, which takes a file over the limit in bytes while its sides stay
 * below the limit in pixels.
 */
const noise = (width: number, height: number) =>
  sharp({
    create: {
      width,
      height,
      channels: 3,
      background: '#fff',
      noise: { type: 'gaussian', mean: 128, sigma: 60 },
    },
  });

test('pictures go to the model at a fitting size, broken ones as they are, and nothing else', async () => {
  const files: Record<string, Buffer> = {
    'wide.png': await draw(3000, 1000).png().toBuffer(),
    'small.png': await draw(500, 300).png().toBuffer(),
    'photo.jpg': await draw(1200, 1200).flatten({ background: '#fff' }).jpeg().toBuffer(),
    // No provider takes these two as they are.
    'large.jpg': await noise(2400, 1800).jpeg({ quality: 100 }).toBuffer(),
    'panorama.jpg': await draw(8200, 820).flatten({ background: '#fff' }).jpeg().toBuffer(),
    'drawing.svg': Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 20 10"/>'),
    'broken.png': Buffer.from('\x89PNG\r\n\x1a\n and no more', 'latin1'),
    'page.png': Buffer.from('<title>502 Bad Gateway</title>'),
  };
  // The order of the names carries through to the request, and the results expected below rely on
  // it.
  const pictures = Object.keys(files).map((fileName, index) => ({
    id: fileName,
    type: 'imageContext',
    position: { x: 0, y: index * 400 },
    data: { filePath: fileName, fileName, projectId: 'p' },
  }));
  const input = { id: 'in', type: 'gptInput', position: { x: 500, y: 0 }, data: {} };
  // A single line that ends the stream is enough, as the test looks at the request and not at the
  // answer.
  const answer = vi.fn((route: Route) => route.fulfill({ body: '{"type":"done"}\n' }));
  const page = await openCanvas({
    graphs: {
      trip: {
        nodes: [...pictures, input],
        edges: pictures.map(({ id }) => ({ id, source: id, target: 'in' })),
      },
    },
    answers: {
      '/api/fs/read': (route) => ({
        content: files[route.request().postDataJSON().filePath]!.toString('base64'),
      }),
      // The nodes show their pictures. One that cannot is marked as broken, and is left out.
      '/api/fs/raw': (route) => route.fulfill({ body: files['small.png'], contentType: 'image/png' }),
      '/api/gpt-chat/stream': answer,
    },
  });
  await page.waitForFunction(() => window.openGraph().store.getState().phase === 'ready');
  await page.evaluate(() => window.openGraph().actions.submitGPTStream('What is this?', 'in'));
  // The request has to be recorded before mock.calls is read.
  await page.waitForFunction(() => !window.openGraph().canvas.isProcessing());

  const [{ content }] = answer.mock.calls[0]![0].request().postDataJSON().messages;
  // Parts without a source, such as the text of the message, add nothing to the list.
  const sources = content.flatMap((part: { source?: object }) => part.source ?? []);
  // Only six are decoded: the seventh is broken.png, which sharp could not read either.
  const images = await Promise.all(
    sources.slice(0, 6).map(async ({ media_type, data }: { media_type: string; data: string }) => {
      const image = sharp(Buffer.from(data, 'base64'));
      // A minimum of 255 in the first channel means that no pixel there is darker than white.
      const [{ width, height }, { channels }] = await Promise.all([image.metadata(), image.stats()]);
      // What was transparent is white, not black.
      return [media_type, width, height, channels[0]!.min];
    }),
  );
  // Where an image is scaled, its longest side becomes 1024: 3000 × 1000 gives 1024 × 341, and
  // 8200 × 820 gives 1024 × 102. The small PNG keeps its size but turns into a JPEG, while
  // photo.jpg stays at 1200 because a JPEG within the limits is not touched. The drawing, twice as
  // wide as high, is scaled up. For noise the darkest pixel cannot be foretold.
  expect(images).toEqual([
    ['image/jpeg', 1024, 341, 255],
    ['image/jpeg', 500, 300, 255],
    ['image/jpeg', 1200, 1200, 255],
    ['image/jpeg', 1024, 768, expect.any(Number)],
    ['image/jpeg', 1024, 102, 255],
    ['image/jpeg', 1024, 512, 255],
  ]);
  // The browser cannot load broken.png, so compressImageIfNeeded catches the error and hands back
  // the same bytes and type. The match also checks the length of the list, so page.png cannot be
  // in it.
  expect(sources.slice(6)).toMatchObject([
    { media_type: 'image/png', data: files['broken.png']!.toString('base64') },
  ]);
  // The wait is itself the check: it fails if the notice does not appear in time.
  await page.getByText('page.png is left out. It is no picture').waitFor();
});

test('a screenshot is described with every pixel, and a huge one with most', async () => {
  const files: Record<string, Buffer> = {
    'screenshot.png': await draw(3000, 1000).png().toBuffer(),
    'huge.png': await noise(5000, 1000).png().toBuffer(),
  };
  const nodes = Object.keys(files).map((fileName, index) => ({
    id: fileName,
    type: 'imageContext',
    position: { x: 0, y: index * 500 },
    data: { filePath: fileName, fileName, label: fileName, projectId: 'p' },
  }));
  const answer = vi.fn((route: Route) => route.fulfill({ json: { fullText: 'A table' } }));
  const page = await openCanvas({
    graphs: { trip: { nodes, edges: [] } },
    answers: {
      '/api/fs/read': (route) => ({
        content: files[route.request().postDataJSON().filePath]!.toString('base64'),
      }),
      '/api/fs/raw': (route) => route.fulfill({ body: files['screenshot.png'], contentType: 'image/png' }),
      '/api/chat': answer,
    },
  });
  // Each request is awaited before the next click, so that the calls come in the order of the
  // files.
  for (const [index, name] of Object.keys(files).entries()) {
    await page.locator(`.react-flow__node[data-id="${name}"]`).click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Convert to Description' }).click();
    await vi.waitFor(() => expect(answer).toHaveBeenCalledTimes(index + 1));
  }
  const widths = answer.mock.calls.map(async ([route]) => {
    // The picture is the second part of the message.
    const [{ content }] = route.request().postDataJSON().messages;
    return (await sharp(Buffer.from(content[1].source.data, 'base64')).metadata()).width;
  });
  // The screenshot is a PNG within both limits and goes out untouched at 3000. The noise of 5000 ×
  // 1000 is too many bytes, so keepImageReadable tries 4096 first, and that JPEG already fits.
  expect(await Promise.all(widths)).toEqual([3000, 4096]);
});
