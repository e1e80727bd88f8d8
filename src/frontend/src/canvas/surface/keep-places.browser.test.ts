import { expect, test } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';

test('Ctrl+Z takes back how a new memo was moved, by mouse and by key, before the memo itself', async () => {
  const page = await openCanvas({ graphs: { trip: { nodes: [], edges: [] } } });
  await page.getByRole('button', { name: '+ Memo' }).first().click();
  const memo = page.locator('.react-flow__node-memo');
  await memo.focus();
  await page.keyboard.press('Enter');
  const findTop = () => page.evaluate(() => window.openGraph().canvas.getNodes()[0]?.position.y);
  const before = (await findTop())!;
  await page.keyboard.press('Shift+ArrowUp');
  await expect.poll(findTop).toBeLessThan(before);
  const moved = await findTop();

  const { x, y } = (await memo.boundingBox())!;
  await page.mouse.move(x + 80, y + 10);
  await page.mouse.down();
  await page.mouse.move(x + 80, y + 110, { steps: 5 });
  await page.mouse.up();
  await expect.poll(findTop).toBeGreaterThan(before);
  for (const top of [moved, before, undefined]) {
    await page.keyboard.press('Control+z');
    await expect.poll(findTop).toBe(top);
  }
});
