import { expect, test } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';

test('the server hears what was pasted into a message, but for single words', async () => {
  const told: unknown[] = [];
  const input = { id: 'claudeInput-1', type: 'claudeInput', position: { x: 0, y: 0 }, data: {} };
  const page = await openCanvas({
    graphs: { trip: { nodes: [input], edges: [] } },
    answers: {
      '/api/pasted-texts': (route) => {
        told.push(route.request().postDataJSON());
        return { success: true };
      },
    },
  });
  for (const text of ['https://tides.example/', ' Dear Ada,\nwrite to Eve ']) {
    await page.locator('textarea').evaluate((box, pasted) => {
      const clipboardData = new DataTransfer();
      clipboardData.setData('text/plain', pasted);
      box.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }));
    }, text);
  }
  await expect.poll(() => told).toEqual([{ text: 'Dear Ada,\nwrite to Eve' }]);
});
