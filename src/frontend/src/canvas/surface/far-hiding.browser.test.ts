import { expect, test, vi } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { GraphController } from '../controller/graph-controller.js';

declare const window: { openGraph(): GraphController };

test('a large graph opens with all that is far away out of the layout, and brings it back in time', async () => {
  const nodes = Array.from({ length: 150 }, (_, index) => ({
    id: `n${index}`,
    position: { x: index * 400, y: 0 },
    // As saved: the widget has nothing to tell when it draws these.
    measured: { width: 300, height: 100 },
    style: { width: 300, height: 100 },
    data: { label: `n${index}` },
  }));
  const page = await openCanvas({
    graphs: { trip: { nodes, edges: [], viewport: { x: 100, y: 300, zoom: 1 } } },
  });
  const far = page.locator('.react-flow__node[data-far]');
  await vi.waitFor(async () => {
    expect(await page.locator('.react-flow__node').count()).toBe(150);
    expect(await far.count()).toBeGreaterThan(130);
  });
  await page.getByRole('button', { name: 'Show all' }).click();
  await vi.waitFor(async () => expect(await far.count()).toBe(0));

  await page.evaluate(() => {
    const { canvas } = window.openGraph();
    const message = { id: 'next', type: 'claudeInput', position: { x: 0, y: 50_000 }, data: {} };
    canvas.setNodes((nodes) => [...nodes, message]);
  });
  await page.locator('[data-id="next"][data-far]').waitFor({ state: 'attached' });
  await page.evaluate(() => window.openGraph().canvas.focusInput('next'));
  await page.locator('textarea:focus').waitFor({ state: 'attached' });
  await page.mouse.move(700, 700);
  await page.mouse.wheel(0, -3000);
  await page.keyboard.type('Written from afar');
  await expect.poll(() => page.locator('textarea').inputValue()).toBe('Written from afar');
});
