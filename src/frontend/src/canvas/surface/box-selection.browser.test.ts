import { expect, test } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';

test('with Shift, a drag over nodes selects them and marks none of their texts', async () => {
  const nodes = ['Lisbon', 'Porto', 'Faro'].map((content, index) => ({
    id: content,
    type: 'claudeResponse',
    position: { x: 0, y: index * 200 },
    data: { content, streamStatus: 'complete' as const },
  }));
  const page = await openCanvas({ graphs: { trip: { nodes, edges: [] } } });
  const text = (await page.getByText('Lisbon').boundingBox())!;
  const last = (await page.locator('[data-id="Faro"]').boundingBox())!;
  const drag = async (x: number, y: number) => {
    await page.mouse.move(x, y);
    await page.mouse.down();
    await page.mouse.move(last.x + last.width + 20, last.y + last.height + 20, { steps: 5 });
    await page.mouse.up();
    return page.evaluate<string>('String(getSelection())');
  };
  await page.keyboard.down('Shift');
  expect(await drag(text.x + 5, text.y + 5)).toBe('');
  expect(await drag(last.x - 20, text.y + 100)).toBe('');
  await expect.poll(() => page.locator('.react-flow__node.selected').count()).toBe(2);
});
