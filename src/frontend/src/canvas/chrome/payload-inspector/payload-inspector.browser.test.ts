import { expect, test } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';

test('below the open payload inspector, nothing lies over the message to write in', async () => {
  const node = { id: 'low', type: 'claudeInput', position: { x: 200, y: 500 }, data: {} };
  const viewport = { x: 0, y: 0, zoom: 1 };
  const page = await openCanvas({ graphs: { trip: { nodes: [node], edges: [], viewport } } });
  await page.getByRole('button', { name: 'Payload Inspector' }).click();
  await page.getByRole('button', { name: /No payload captured yet/ }).click();
  await expect
    .poll(async () => {
      const message = (await page.locator('[data-id="low"]').boundingBox())!;
      const palette = (await page.getByRole('region', { name: 'Node palette' }).boundingBox())!;
      return palette.y - (message.y + message.height);
    })
    .toBeGreaterThan(0);
});

test('the payload inspector follows what is sent, and leaves open what the user has opened', async () => {
  let timestamp: number | null = null;
  const piece = { layer: 'keystones', reason: 'Always there', tokenEstimate: 3, content: 'Likes tea' };
  const page = await openCanvas({
    graphs: { trip: { nodes: [], edges: [] } },
    answers: {
      '/api/payload-inspector': () => ({
        timestamp,
        request: timestamp && { model: `model-${timestamp}`, messages: [{ contentPreview: 'Hello' }] },
        memory: timestamp && { piecesCount: 1, pieces: [piece] },
      }),
    },
  });
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
  await button('Payload Inspector').click();
  await button(/No payload captured yet/).click();
  await page.getByText('Send a message to any LLM provider, then refresh.').waitFor();
  timestamp = 1;
  await page.getByText('Memory Context').click();
  await page.getByText('Always there').waitFor();
  await page.getByText('Conversation History').click();
  await page.getByText('Hello').waitFor();
  timestamp = 2;
  await page.getByText('model-2').waitFor();
  const drawer = page.getByRole('complementary', { name: 'Payload Inspector' });
  await drawer.getByRole('button', { name: 'Collapse' }).click();
  await button(/model-2/).click();
  await page.getByText('Always there').waitFor();

  timestamp = Date.now() - 10_000;
  const age = drawer.getByText(/^\d\ds ago$/);
  const shown = await age.textContent();
  await expect.poll(() => age.textContent()).not.toBe(shown);
});
