import { expect, test } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';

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
