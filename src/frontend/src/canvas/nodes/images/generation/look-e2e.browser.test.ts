/*
 * Plays one image generation through the real interface, with a fake provider in place of the paid
 * one. Provider, server, project and page are set up at module level, each needing the one before
 * it. The test then adds an image node, fills in a prompt, generates, and waits for the size of
 * the picture to appear. It fails when a step throws or times out; the screenshots and the log are
 * for a person to look at.
 */
import sharp from 'sharp';
import { afterAll, test, vi } from 'vitest';
import { startTestServer } from '../../../../../../../desktop/server/test-server.js';
import { openInterface } from '../../../../../../../desktop/testing/browser.js';
import { startFakeProvider } from '../../../../../../../desktop/testing/fake-provider.js';

const provider = await startFakeProvider();
// Set before the server starts, so that the address of the fake is there whenever the server reads
// it.
Object.assign(process.env, provider.env);
afterAll(() => provider.stop());
/**
 * The working directory is replaced just while the server starts; code that runs later gets the
 * real one.
 */
const cwd = vi.spyOn(process, 'cwd').mockReturnValue('/tmp/21-media-nodes');
const server = await startTestServer({ settings: { openaiApiKey: 'a' } });
cwd.mockRestore();
await server.post('/projects/create', { projectName: 'Harbour' });
const page = await openInterface({ shell: server.host.shell, url: server.url });
test('e2e', async () => {
  const PNG = await sharp({ create: { width: 600, height: 400, channels: 3, background: '#486' } }).png().toBuffer();
  // Has to be in place before Generate is pressed. The 600 by 400 of this PNG is what the wait for
  // "600 x 400" looks for.
  provider.replyRaw({ data: [{ b64_json: PNG.toString('base64') }] }, { to: 'openai' });
  page.setDefaultTimeout(20000);
  page.on('console', (m) => m.type() === 'error' && console.log(m.text().slice(0, 300)));
  await page.waitForTimeout(3000);
  await page.screenshot({ path: '/tmp/21-media-nodes/e0.png' });
  try {
    await page.getByRole('button', { name: /Flows|Canvas/ }).first().click();
    await page.waitForTimeout(2000);
    await page.screenshot({ path: '/tmp/21-media-nodes/e1.png' });
    await page.getByRole('tab', { name: 'Advanced' }).click();
    await page.getByRole('button', { name: '+ Image Gen' }).click();
    await page.getByPlaceholder('Describe the image').fill('Fog over the bay');
    await page.getByRole('button', { name: 'Generate Image' }).click();
    await page.getByText('600 x 400').waitFor();
    await page.waitForTimeout(1000);
    console.log('natural', await page.getByRole('img', { name: /fog/ }).evaluate((i: HTMLImageElement) => [i.naturalWidth, i.src]));
  } finally {
    // Taken after a failed step too, to show where the page stood.
    await page.screenshot({ path: '/tmp/21-media-nodes/e2.png' });
  }
});
