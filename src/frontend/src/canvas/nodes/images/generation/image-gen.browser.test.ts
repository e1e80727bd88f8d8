/*
 * Tests the image node in a real browser page, against canned answers for files, provider keys,
 * local models and generation. `openNode` shows a canvas with one node, and the tests then work
 * with it as a user would. They check the request that is sent, what the node displays and,
 * through `dataOf`, what was stored in its data. Covered are a drawing that outlasts a visit
 * elsewhere, models that have ended, the first choice of provider, refusals, and images drawn by a
 * tool.
 */
import type { Page, Route } from 'playwright-core';
import sharp from 'sharp';
import { expect, test, vi } from 'vitest';
import { openPage } from '#desktop/testing/browser.js';
import { showCanvas } from '#desktop/testing/show-canvas.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import type { GraphController } from '../../../controller/graph-controller.js';
import { keysOf } from '../../../testing/provider-answers.js';

declare const window: { openGraph(): GraphController };

/**
 * A real picture, so that the browser can decode it. Its width of 60 is checked later to prove
 * that the image was loaded and not merely placed in the page.
 */
const PNG = await sharp({ create: { width: 60, height: 40, channels: 3, background: 'red' } })
  .png()
  .toBuffer();

/**
 * Reads the data out of the running page, as the graph lives there and not in the test.
 */
const dataOf = (page: Page) => page.evaluate(() => window.openGraph().canvas.getNode('node')!.data);

async function openNode(
  data: NodeData,
  generate?: (route: Route) => unknown,
  { day, keys = keysOf('openai', 'google') }: { day?: string; keys?: object } = {},
): Promise<Page> {
  const page = await openPage();
  // The models on offer depend on the day, so a test about ended models fixes the date before the
  // canvas is shown.
  if (day) await page.clock.setFixedTime(day);
  const node = { id: 'node', type: 'imageGen', position: { x: 0, y: 0 }, style: { width: 380 }, data };
  await showCanvas(page, {
    graphs: { trip: { nodes: [node], edges: [], viewport: { x: 400, y: 120, zoom: 1 } } },
    answers: {
      '/api/fs/raw': (route) => route.fulfill({ body: PNG, contentType: 'image/png' }),
      '/api/health/providers': () => keys,
      '/api/local-models/list': () => ({ models: [] }),
      ...(generate && { '/api/image-gen/generate': generate }),
    },
  });
  return page;
}

async function choose(page: Page, setting: string, name: string): Promise<void> {
  await page.getByRole('combobox', { name: setting }).click();
  await page.getByRole('option', { name, exact: true }).click();
}

test('an image is drawn as described, and arrives though the user has gone elsewhere', async () => {
  const asked: unknown[] = [];
  // The route calls whatever `answer` holds at that moment, so each step of the test can put in
  // its own reply without opening the page again.
  let answer = (): unknown => undefined;
  const page = await openNode({ label: 'Image Gen', projectId: 'p', status: 'idle' }, async (route) => {
    asked.push(route.request().postDataJSON());
    return answer();
  });
  const prompt = page.getByPlaceholder('Describe the image');
  // An empty prompt must send nothing. Otherwise this request would be the first in `asked`, and
  // the check of `asked[0]` below would fail.
  await prompt.press('Control+Enter');
  // The spaces around the text are there on purpose: they must be gone from the request but kept
  // in the stored prompt.
  await prompt.fill(' Fog over the bay ');
  await choose(page, 'Size', '1792x1024');
  await choose(page, 'Quality', 'high');
  await choose(page, 'Model', 'GPT Image 2.6 Sunburst (finer, but slower)');

  let finish = (_: unknown) => {};
  // The answer stays open until `finish` is called, which leaves time to go away from the canvas
  // and return in the middle of the work.
  answer = () => new Promise((resolve) => (finish = resolve));
  await prompt.press('Control+Enter');
  await page.getByText('Generating image...').waitFor();
  await page.getByRole('button', { name: 'Leave the canvas' }).click();
  // Waits for the request to arrive before its body is read, since the click on leaving does not
  // wait for it.
  await vi.waitUntil(() => asked.length === 1);
  expect(asked[0]).toEqual({
    ...{ provider: 'openai', model: 'gpt-image-2.6-sunburst', size: '1792x1024', quality: 'high' },
    ...{ prompt: 'Fog over the bay', projectId: 'p', place: 'trip/node' },
  });
  await page.getByRole('button', { name: 'Come back' }).click();
  await page.getByText('Generating image...').waitFor();
  const image = { filePath: 'generated-images/fog.png', fileName: 'fog.png', projectId: 'p' };
  const notice = 'The address was masked.';
  const drawn = { dimensions: { width: 60, height: 40 }, model: 'gpt-image-2.6-sunburst' };
  // 1536 bytes divided by 1024 give the "1.5 KB" in the caption.
  finish({ ...image, ...drawn, notice, fileSize: 1536 });
  await page.getByText(notice).waitFor();
  await page.getByText('60 x 40 · 1.5 KB · gpt-image-2.6-sunburst').waitFor();
  await vi.waitUntil(() =>
    page
      .getByRole('img', { name: 'fog.png' })
      .evaluate((image: HTMLImageElement) => image.naturalWidth === 60),
  );
  await expect
    .poll(() => dataOf(page))
    .toMatchObject({ ...image, status: 'complete', prompt: ' Fog over the bay ' });

  // With the other provider the size becomes 1024x1024 and no model is sent, while the quality
  // `high` is carried over, as the second request shows.
  await choose(page, 'Provider', 'Google Nano Banana');
  // This answer has no notice, so the one of the former image has to disappear.
  answer = () => ({ ...image, model: 'gemini-nano-banana-2.1' });
  await page.getByRole('button', { name: 'Generate Image' }).click();
  await page.getByText('gemini-nano-banana-2.1').waitFor();
  expect(await page.getByText(notice).count()).toBe(0);
  expect(asked[1]).toEqual({
    ...{ provider: 'gemini', size: '1024x1024', quality: 'high' },
    ...{ prompt: 'Fog over the bay', projectId: 'p', place: 'trip/node' },
  });
  // On return to the first provider, its model is the one chosen before, though the node has
  // stored another provider's model since.
  await choose(page, 'Provider', 'OpenAI');
  await expect.poll(() => page.getByRole('combobox', { name: 'Model' }).innerText()).toMatch(/Sunburst/);
});

// Each row holds the stored model and quality, then the model and quality that the node must show
// in their place. `hd` turns into `high`, while `low` stays as it is.
test.each([
  ['dall-e-3', 'hd', 'GPT Image 2.6 Flare (default)', 'high'],
  ['gpt-image-2', 'low', 'GPT Image 2.6 Sunburst (finer, but slower)', 'low'],
])('once %s with quality %s has ended, the node goes on with %s and %s', async (...choice) => {
  const [model, quality, successor, itsQuality] = choice;
  const page = await openNode({ provider: 'openai', model, quality }, undefined, {
    day: '2027-02-10T12:00:00Z',
  });
  const menu = page.getByRole('combobox', { name: 'Model' });
  await menu.getByText(successor).waitFor();
  expect(await page.getByRole('combobox', { name: 'Quality' }).innerText()).toBe(itsQuality);
  await menu.click();
  // The ended models are no longer offered, not even to a node that had one stored.
  expect(await page.getByRole('option').allInnerTexts()).toEqual([
    'GPT Image 2.6 Flare (default)',
    'GPT Image 2.6 Sunburst (finer, but slower)',
  ]);
});

test('a new node begins with a provider that can draw', async () => {
  // There is a key for one provider alone, and the node names none, so it must settle on the one
  // that has a key.
  const page = await openNode({ status: 'idle' }, undefined, { keys: keysOf('google') });
  const provider = page.getByRole('combobox', { name: 'Provider' });
  await expect.poll(() => provider.innerText()).toBe('Google Nano Banana');
});

test('a refusal is told in the words of the server, and the wishes stay', async () => {
  // Three shapes of refusal, used up one per click: words under `error`, words under `message`,
  // and none at all, for which the general text with the status is shown.
  const refusals = [{ error: 'This prompt was refused' }, { message: 'Slow down' }, {}];
  const page = await openNode({ prompt: 'Fog' }, (route) =>
    route.fulfill({ status: 400, json: refusals.shift() }),
  );
  for (const text of ['This prompt was refused', 'Slow down', 'Generation failed (400)']) {
    await page.getByRole('button', { name: 'Generate Image' }).click();
    await page.getByRole('alert').getByText(text, { exact: true }).waitFor();
  }
  // After three failures the prompt is unchanged, and the data holds the last message, not the
  // first.
  await expect
    .poll(() => dataOf(page))
    .toMatchObject({
      ...{ prompt: 'Fog', status: 'error', errorMessage: 'Generation failed (400)' },
    });
});

test('an image that a tool has drawn is shown as well, also after the assistant has seen it', async () => {
  const notice = 'The address was masked.';
  // The node has no `filePath` of its own, so image and notice must both come from the tool
  // result. There is no `fileName` in the data either, hence the general name "Generated image"
  // below.
  const toolResult = { filePath: 'generated-images/fog.png', projectId: 'p', notice };
  const page = await openNode({ status: 'attached', toolResult });
  await page.getByRole('img', { name: 'Generated image' }).waitFor();
  await page.getByText(notice).waitFor();
});
