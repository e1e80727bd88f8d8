/*
 * Checks the image nodes in a real browser: how a drawing is exported as PNG without its script
 * running, and which status image nodes reach for good, odd and missing files. Both tests open a
 * canvas through `openNodes`, which lays out nodes of one type and answers file requests from a
 * plain map. Results are read from the page and, where the text is not enough, from the graph
 * itself.
 */
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { expect, test, vi } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { ImageToSave } from '#shared/application/desktop-bridge.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import type { GraphController } from '../../controller/graph-controller.js';

/**
 * Types the window for functions that `page.evaluate` runs inside the page. `saved` and
 * `kestrelbay` are put there by the first test.
 */
declare const window: { openGraph(): GraphController; saved: ImageToSave[]; kestrelbay: object };

const nodeOf = (page: Page, id: string) => page.locator(`.react-flow__node[data-id="${id}"]`);
/**
 * Nodes stand in a row, 320 wide and 330 apart, so the third begins at 660 and none overlap. They
 * belong to project `p` unless their data names another.
 */
const openNodes = (
  type: string,
  nodes: Record<string, NodeData>,
  files: Record<string, string | Buffer> = {},
) =>
  openCanvas({
    graphs: {
      trip: {
        nodes: Object.entries(nodes).map(([id, data], index) => ({
          ...{ id, type, data: { projectId: 'p', ...data } },
          position: { x: index * 330, y: 0 },
          width: 320,
        })),
        edges: [],
        viewport: { x: 20, y: 250, zoom: 1 },
      },
    },
    answers: {
      '/api/fs/raw': (route) => {
        const query = new URL(route.request().url()).searchParams;
        const filePath = query.get('filePath')!;
        // A thumbnail is looked up as "small " plus the path and falls back to the whole file, so
        // a test adds one just where the two must differ.
        const body = (query.has('thumbnail') && files[`small ${filePath}`]) || files[filePath];
        const missing = { status: 404, json: { error: `File not found: ${filePath}` } };
        // All but `.svg` goes out as PNG, even the TIFF and the HTML page below, so those cases
        // are decided by the bytes and not by the header.
        const contentType = filePath.endsWith('.svg') ? 'image/svg+xml' : 'image/png';
        return route.fulfill(body === undefined ? missing : { body, contentType });
      },
    },
  });

test('a drawing is saved as a sharp picture, and what is in it never runs', async () => {
  // The script would rename the page if it ran. The text holds `%`, `#` and `é`, which would spoil
  // an address that took the drawing unescaped.
  const draw = (attributes: string) =>
    `<svg xmlns="http://www.w3.org/2000/svg" ${attributes}><script>document.title = 'ran'</script>
      <text y="9">50% # é</text></svg>`;
  const page = await openNodes('svgDisplay', { svg: { label: 'A sun, at Noon!', svg: draw('') } });
  const svgNode = nodeOf(page, 'svg');
  await svgNode.waitFor();
  await page.evaluate(() => {
    window.saved = [];
    // Copying is refused, to get an error on show; saving records the image and reports that the
    // user cancelled, which must not count as an error.
    window.kestrelbay = {
      copyImageToClipboard: async () => ({ ok: false, error: 'Could not decode image' }),
      saveImageAs: async (image: ImageToSave) => {
        window.saved.push(image);
        return { ok: false, canceled: true };
      },
    };
  });
  // Attributes with the PNG size expected. A viewBox gives the shape, with spaces or commas, and a
  // lone width of 9 does not change it: 500 by 1000 becomes 1000 by 2000. A viewBox without height
  // is passed over for width and height, so 3000 by 300 becomes 6000 by 600. With nothing to go
  // by, 2400 by 1600 is expected.
  for (const [attributes, width, height] of [
    ['viewBox="0 0 100 50"', 600, 300],
    ['viewBox="0,0,500,1000" width="9"', 1000, 2000],
    ['viewBox="0 0 40 0" width="3000px" height="300"', 6000, 600],
    ['', 2400, 1600],
  ] as const) {
    // Nodes draw themselves anew when their data changes: only now does this one find the desktop.
    await page.evaluate((svg) => {
      const { canvas } = window.openGraph();
      canvas.updateNodeData('svg', { svg });
      return canvas.settle();
    }, draw(attributes));
    await svgNode.getByRole('button', { name: 'Save image…' }).click();
    await page.getByRole('menuitem', { name: 'Save as PNG' }).click();
    await vi.waitUntil(() => page.evaluate(() => window.saved.length > 0));
    // Taking the image out empties the list, so the next round waits for its own and not for this
    // one.
    const image = await page.evaluate(() => window.saved.pop()!);
    // The node has no title, so the file name is made from its label, "A sun, at Noon!".
    expect(image).toMatchObject({ defaultName: 'a-sun-at-noon.png', ext: 'png' });
    expect(await sharp(Buffer.from(image.base64!, 'base64')).metadata()).toMatchObject({ width, height });
  }
  // Four cancelled saves have left no message behind.
  await expect.poll(() => svgNode.getByRole('alert').count()).toBe(0);
  // It is gone again after three seconds.
  const refusal = svgNode.getByRole('alert').getByText('Could not decode image').waitFor();
  // Names match by part here: the button is called "Copy image to clipboard".
  await svgNode.getByRole('button', { name: 'Copy image' }).click();
  await refusal;
  // Shows that the browser did draw the SVG; otherwise the script might have stayed silent just
  // because nothing loaded.
  expect(
    await svgNode.getByRole('img').evaluate((image: HTMLImageElement) => image.naturalWidth),
  ).toBeGreaterThan(0);
  await expect.poll(() => page.title()).not.toBe('ran');
});

test('an image node knows whether models can have its image', async () => {
  const png = await sharp({ create: { width: 60, height: 40, channels: 3, background: 'red' } })
    .png()
    .toBuffer();
  const measured = { dimensions: { width: 60, height: 40 } };
  // `new` has to be measured, `back` carries an old error though its size is known, `odd` cannot
  // be drawn by the page, and `page` is HTML under a picture's name. `gone` has a size from before
  // but no file, and `outside` has nothing but a foreign address, which `findImageSource` does not
  // accept.
  const page = await openNodes(
    'imageContext',
    {
      new: { filePath: 'sun.png', status: 'idle' },
      back: { filePath: 'sun.png', status: 'error', ...measured },
      odd: { filePath: 'sun.tiff' },
      page: { filePath: 'page.png', status: 'attached' },
      drawing: { filePath: 'sun.svg' },
      gone: { filePath: 'gone.png', status: 'attached', ...measured },
      // Whoever made the graph would learn that it was opened.
      outside: { imagePreview: 'https://example.org/sun.png' },
    },
    {
      'sun.png': png,
      'small sun.png': await sharp(png).resize(30).toBuffer(),
      'sun.tiff': 'II*\0 no image for browsers',
      'page.png': '<title>502 Bad Gateway</title>',
      'sun.svg': '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 20 10"><circle r="9"/></svg>',
    },
  );
  await nodeOf(page, 'gone').getByText('Failed to load image: File not found: gone.png').waitFor();
  await nodeOf(page, 'page').getByText('It is no picture that can be opened').waitFor();
  await nodeOf(page, 'outside').getByText('No image source available').waitFor();
  // `back` is attached on mounting, since its size is known. `odd` gets there through `onError`:
  // the `img` fails, but the bytes of the file are recognised as a picture.
  for (const id of ['new', 'back', 'odd'])
    await nodeOf(page, id).getByText('Available for context').waitFor();
  // The thumbnail is 30 by 20, so this size can only come from loading the whole file.
  await nodeOf(page, 'new').getByText('60 x 40').waitFor();
  // It says nothing of its size.
  expect((await nodeOf(page, 'drawing').getByRole('img').boundingBox())!.width).toBeGreaterThan(200);
  const { data } = (await page.evaluate(() => window.openGraph().canvas.getNode('new')))!;
  expect(data).toMatchObject({ status: 'attached', ...measured });

  await nodeOf(page, 'new').getByTitle('Click to view full size').click();
  // A press on the picture leaves the viewer open, as the Close button shows; Escape then closes
  // it.
  await page.getByRole('dialog').getByRole('img').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
});
