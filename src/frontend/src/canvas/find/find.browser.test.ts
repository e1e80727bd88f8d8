import { expect, test, vi } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { CanvasOptions } from '#desktop/testing/show-canvas.js';
import type { GraphController } from '../controller/graph-controller.js';

declare const window: { openGraph(): GraphController };

test('what was said at a roundtable and found by tools is found, and whoever writes goes on writing', async () => {
  const nodes = [
    ['q', 'claudeInput', { interactionState: 'ready' }],
    ['table', 'enhancedLumoraResponse', { roundtableResults: [{ provider: 'openai', text: 'Zebrawood' }] }],
    ['tools', 'toolCallGroup', { toolCalls: [{ toolName: 'read', toolResult: { found: ['Zebrawood'] } }] }],
  ].map(([id, type, data], index) => ({ id, type, data, position: { x: index * 900, y: 0 } }));
  const page = await openCanvas({ graphs: { trip: { nodes, edges: [] } } as CanvasOptions['graphs'] });
  const message = page.getByRole('textbox').first();
  await message.pressSequentially('Half a ');
  await page.keyboard.press('Control+f');
  await page.keyboard.type('zebrawood');
  await page.keyboard.press('Enter');
  await page.getByText('1 / 2').waitFor();
  await page.keyboard.press('Escape');
  await page.keyboard.type('sentence');
  await expect.poll(() => message.inputValue()).toBe('Half a sentence');

  // What the user has left is gone by now.
  await page.keyboard.press('Control+f');
  await page.keyboard.type('zebrawood');
  await page.keyboard.press('Enter');
  await page.evaluate(() => window.openGraph().canvas.removeNodes(['q']));
  await page.keyboard.press('Escape');
  await expect.poll(() => page.evaluate('document.activeElement.dataset.id')).toBe('table');
});

test('what stands on the screen is found, whatever signs form it there and however its letters are written', async () => {
  const content = 'It’s **plum** compote from the [Blue Room](https://a.org/) in Zürich, she said: “Don’t”.';
  const node = { id: 'a', type: 'claudeResponse', data: { content }, position: { x: 0, y: 0 } };
  const page = await openCanvas({
    graphs: { trip: { nodes: [node], edges: [] } } as CanvasOptions['graphs'],
  });
  await page.getByText('compote').waitFor();
  await page.keyboard.press('Control+f');
  const field = page.getByPlaceholder('Find in graph...');
  for (const [term, count] of [
    ['its plum', 0],
    ["it's plum compote", 1],
    ['**plum**', 1],
    ['blue room in zurich', 1],
    ['nothing', 0],
    ['"Don\'t"', 1],
  ] as const) {
    await field.fill(term);
    await page.getByText(`0 / ${count}`).waitFor();
  }
  await expect.poll(() => page.locator('mark').allTextContents()).toEqual(['“Don’t”']);
});

test('a search shows one match after the other, goes round at both ends and counts what comes later', async () => {
  const nodes = ['Ferry', 'Train', 'Ferry back', 'Night ferry'].map((label, index) => ({
    id: `n${index}`,
    position: { x: index * 900, y: 0 },
    data: { label },
  }));
  const page = await openCanvas({ graphs: { trip: { nodes, edges: [] } } });
  await page.getByText('Night ferry').waitFor();
  await page.keyboard.press('Control+f');
  const field = page.getByPlaceholder('Find in graph...');
  await field.fill('ferry');
  const seen = async () => [
    await page.getByRole('search').getByRole('status').textContent(),
    await page.locator('.react-flow__node.selected').getAttribute('data-id'),
  ];
  for (const [keys, expected] of [
    ['Enter', ['1 / 3', 'n0']],
    ['Shift+Enter', ['3 / 3', 'n3']],
    ['Enter', ['1 / 3', 'n0']],
    ['Enter', ['2 / 3', 'n2']],
  ] as const) {
    await field.press(keys);
    await vi.waitFor(async () => expect(await seen()).toEqual(expected));
  }

  await page.evaluate(() => {
    const data = { label: 'Way back', options: [{ id: 'a', label: 'The last ferry at nine' }] };
    const later = { id: 'later', position: { x: 3600, y: 0 }, data };
    window.openGraph().canvas.setNodes((nodes) => [later, ...nodes]);
  });
  await vi.waitFor(async () => expect(await seen()).toEqual(['3 / 4', 'n2']));

  await page.getByText('Ferry back').click();
  await page.keyboard.press('Control+f');
  await page.keyboard.type('train');
  await expect.poll(() => field.inputValue()).toBe('train');

  // From afar, what is found comes near.
  for (let step = 0; step < 6; step++) await page.getByRole('button', { name: 'Zoom out' }).click();
  await field.press('Enter');
  const found = page.locator('.react-flow__node.selected');
  await expect.poll(async () => (await found.boundingBox())!.width).toBeGreaterThan(300);
});
