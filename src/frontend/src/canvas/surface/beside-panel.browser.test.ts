import { afterAll, expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import { startFakeProvider } from '#desktop/testing/fake-provider.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
Object.assign(process.env, provider.env);
const server = await startTestServer({ settings: { lumoraChatOpenOnStartup: true } });

test('a message to write in is free of the panel, and as large as before once that is closed', async () => {
  await server.post('/projects/create', { projectName: 'Lofoten' });
  const page = await openInterface({ shell: server.host.shell, url: server.url });
  await page.getByRole('button', { name: 'Workspace' }).click();
  await page.getByRole('menuitem', { name: 'Flows' }).click();
  const message = page.locator('.react-flow__node:has(textarea)');
  await message.waitFor();
  const panel = page.getByRole('dialog', { name: 'Lumora global chat' });
  const readZoom = () =>
    page.locator('.react-flow__viewport').evaluate((view) => new DOMMatrix(view.style.transform).a);
  const isFree = async () => {
    const { x, width } = (await message.boundingBox())!;
    return x >= 0 && x + width <= (await panel.boundingBox())!.x;
  };

  // Only a panel that somebody uses stays in a small window.
  await panel.getByRole('button', { name: 'Earlier conversations' }).click();
  await page.setViewportSize({ width: 900, height: 700 });
  await expect.poll(isFree).toBe(true);

  await page.mouse.move(20, 300);
  await page.mouse.wheel(0, -2000);
  await panel.getByRole('button', { name: 'Close' }).click();
  await expect.poll(readZoom).toBe(1);
});
