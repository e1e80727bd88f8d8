import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';

const input = (id: string, x: number): CanvasNode => ({
  id,
  type: 'claudeInput',
  position: { x, y: 150 },
  data: {},
});

test('where the canvas becomes narrower, the message that somebody is writing stays in sight', async () => {
  const nodes = [input('written', 200), input('last', 800)];
  const viewport = { x: 0, y: 0, zoom: 1 };
  const page = await openCanvas({ graphs: { trip: { nodes, edges: [], viewport } } });
  const written = page.locator('[data-id="written"]');
  await written.locator('textarea').fill('Which way?');
  await page.setViewportSize({ width: 700, height: 900 });
  await expect
    .poll(async () => {
      const { x, width } = (await written.boundingBox())!;
      return x >= 0 && x + width <= 700;
    })
    .toBe(true);
});

test.each([
  ['near the lower edge of a window that is lower by then', { x: 0, y: 450, zoom: 1 }],
  ['in a graph whose own view shows nothing of it', { x: 0, y: -2000, zoom: 1 }],
])('who comes back sees the message to write in, %s', async (_where, viewport) => {
  const size = { width: 640, height: 173 };
  const low = { ...input('low', 200), style: { width: size.width }, measured: size };
  const page = await openCanvas({ graphs: { trip: { nodes: [low], edges: [], viewport } } });
  const field = page.locator('[data-id="low"] textarea');
  const readTop = async () => (await field.boundingBox())?.y;
  await expect.poll(readTop).toBeGreaterThan(0);
  await page.getByRole('button', { name: 'Leave the canvas' }).click();
  await page.setViewportSize({ width: 1400, height: 600 });
  await page.getByRole('button', { name: 'Come back' }).click();
  await field.waitFor();
  expect(await readTop()).toBeGreaterThan(0);
  expect(await readTop()).toBeLessThan(600);
});

test('whoever writes sees the button that sends it, though the bar of nodes lay over it', async () => {
  const viewport = { x: 0, y: 0, zoom: 1 };
  const page = await openCanvas({ graphs: { trip: { nodes: [input('low', 200)], edges: [], viewport } } });
  const written = page.locator('[data-id="low"]');
  const palette = page.getByRole('tab', { name: 'Basic Nodes' });
  const bottomOf = async (part: Locator) => {
    const { y, height } = (await part.boundingBox())!;
    return y + height;
  };
  const isSendInSight = async () =>
    (await bottomOf(written.getByRole('button', { name: 'Send' }))) < (await palette.boundingBox())!.y;

  await written.locator('textarea').waitFor();
  await page.mouse.move(100, 200);
  // Step by step, so that the field itself stays above the bar.
  const pan = () => page.mouse.wheel(0, -20).then(isSendInSight);
  await expect.poll(pan).toBe(false);
  await written.locator('textarea').fill('Which way?');
  await expect.poll(isSendInSight).toBe(true);
});

test('with large text in a small window, nothing lies over the part of a message that the keyboard is at', async () => {
  const viewport = { x: 0, y: 0, zoom: 1 };
  const page = await openCanvas({ graphs: { trip: { nodes: [input('low', 100)], edges: [], viewport } } });
  const message = page.locator('[data-id="low"]');
  await message.locator('textarea').waitFor();
  await page.setViewportSize({ width: 720, height: 400 });
  const isClear = () =>
    page.evaluate(() => {
      const field = document.activeElement!;
      const { left, top, right, bottom } = field.getBoundingClientRect();
      const corners = [
        document.elementFromPoint(left + 8, top + 8),
        document.elementFromPoint(right - 8, bottom - 8),
      ];
      return field.tagName === 'TEXTAREA' && corners.every((shown) => shown === field);
    });
  await page.mouse.move(50, 200);
  await page.mouse.wheel(0, -250);
  await message.locator('textarea').focus();
  expect(await isClear()).toBe(false);
  await page.keyboard.press('Tab');
  await page.keyboard.press('Shift+Tab');
  await expect.poll(isClear).toBe(true);
});
