/*
 * Opens saved graphs in a real page and measures on the screen where the view has put their nodes.
 * Each test builds its own graph and hands it to `openCanvas`, with canned answers of the server
 * where a message is sent. Positions are compared in pixels of the window. Where the view may
 * still be moving, the tests poll or wait for a sign that it has arrived before they measure.
 */
import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { CanvasNode, NodeData, SavedGraph } from '#shared/graph/graph-records.js';

/**
 * All nodes begin at the same height, unless a test spreads another `position` over the result.
 */
const node = (id: string, type: string, x: number, data: NodeData = {}): CanvasNode => ({
  id,
  type,
  position: { x, y: 100 },
  data,
});
const WIDTH = 988;

/** Where a node begins and ends on the screen, and how large its text is shown. */
async function placeOf(page: Page, id: string) {
  const place = page.locator(`[data-id="${id}"]`);
  const { x, width } = (await place.boundingBox())!;
  // The bounding rectangle includes the zoom of the canvas and `offsetWidth` does not, so their
  // quotient is the zoom: 320 / 640 is 0.5. It is rounded to two places so that tests can compare
  // it exactly.
  const scale = await place.evaluate(
    (element) => element.getBoundingClientRect().width / element.offsetWidth,
  );
  return { left: x, right: x + width, scale: Math.round(scale * 100) / 100 };
}

test('a view that shows hardly more than nothing is not the one to come back to', async () => {
  const style = { width: 640 };
  const nodes = [
    { ...node('question', 'claudeInput', 0, { userMessage: 'Where to?', interactionState: 'sent' }), style },
    // Never used, and below all that was said.
    {
      ...node('unused', 'claudeInput', 0),
      position: { x: 0, y: 1200 },
      style,
      measured: { width: 640, height: 200 },
    },
  ];
  // With this view the unused message lies from -150 to 50 on the screen, so that at most 50
  // pixels of it show, and the question begins at -1250.
  const viewport = { x: 200, y: -1350, zoom: 1 };
  const page = await openCanvas({ graphs: { trip: { nodes, edges: [], viewport } } });
  await expect.poll(async () => (await placeOf(page, 'question')).left).toBeGreaterThan(0);
  const { y } = (await page.locator('[data-id="question"]').boundingBox())!;
  // The saved view would give -1250 here, so this holds only if another view has been chosen.
  expect(y).toBeGreaterThan(60);
});

test('below an answer, the next message is free of all bars, and so it is at the next opening', async () => {
  // The test keeps this object, because the view that the page saves is read from it further down.
  const graphs: { trip: SavedGraph } = { trip: { nodes: [node('question', 'claudeInput', 0)], edges: [] } };
  const text = 'A boat at nine.\n\n'.repeat(3);
  const answers = { '/api/claude-chat/stream': () => ({ type: 'done', result: { text } }) };
  const page = await openCanvas({ graphs, answers });
  await page.setViewportSize({ width: 900, height: 650 });
  await page.locator('textarea').fill('When?');
  await page.keyboard.press('Enter');
  // A locator searches anew at each use, so this one also finds the message after the reload.
  const next = page.locator('.react-flow__node-claudeInput', { hasText: 'Your turn...' });
  const isFree = async () => {
    const [message, palette] = await Promise.all([
      next.boundingBox(),
      page.getByRole('region', { name: 'Node palette' }).boundingBox(),
    ]);
    return message!.y > 50 && message!.y + message!.height < palette!.y;
  };
  await next.locator('textarea:focus').waitFor();
  // The view follows the keyboard.
  await page.waitForTimeout(1000);
  // Without the pause before it, this could pass while the view is still on its way, and a late
  // move could undo the scrolling below.
  await expect.poll(isFree).toBe(true);

  // The user has read on in the answer.
  await page.mouse.move(450, 200);
  // Scrolling up moves the graph down, and the lower edge of the message gets behind the palette.
  await page.mouse.wheel(0, -60);
  await expect.poll(isFree).toBe(false);
  const readView = () => page.evaluate(() => window.openGraph().canvas.getViewport());
  // The reload has to wait until the scrolled view is saved, else the page would open with an
  // earlier one and the last check would prove nothing.
  await vi.waitFor(async () => expect(graphs.trip.viewport).toEqual(await readView()));
  await page.reload();
  await next.waitFor();
  await expect.poll(isFree).toBe(true);
});

test('a conversation opens where it goes on, and beside its answer there is room for the next message', async () => {
  const nodes = [
    node('profile', 'textContextBlock', 0),
    node('question', 'claudeInput', 1400, { userMessage: 'Where to?', interactionState: 'sent' }),
    node('answer', 'claudeResponse', 2000, { content: 'Lisbon.' }),
    node('next', 'claudeInput', 2600),
  ];
  // The question has no edge, so the way back from the last message ends at the answer, and these
  // two have to share the view.
  const edges = [{ id: 'line', source: 'answer', target: 'next' }];
  const answers = {
    '/api/claude-chat/stream': () => ({ type: 'done', result: { text: 'By train.' } }),
  };
  const page = await openCanvas({ graphs: { trip: { nodes, edges } }, answers });
  const next = page.locator('[data-id="next"]');
  await next.waitFor();
  expect((await placeOf(page, 'answer')).left).toBeGreaterThanOrEqual(0);
  const { right, scale } = await placeOf(page, 'next');
  expect(right).toBeLessThanOrEqual(1400);
  // The nodes span more than 2600 units, so all of them in 1400 pixels would need a zoom below
  // 0.54. A scale of 1 shows that the end of the conversation was chosen instead.
  expect(scale).toBe(1);

  // As beside the assistant's panel.
  await page.setViewportSize({ width: WIDTH, height: 900 });
  await next.locator('textarea').fill('How?');
  await page.keyboard.press('Enter');
  await page.getByText('By train.').waitFor();
  const last = page.locator('.react-flow__node-claudeInput').last();
  await last.getByText('Your turn...').waitFor();
  // `last()` may mean another node once one is added, so the id is taken after the new message has
  // appeared.
  const lastId = (await last.getAttribute('data-id'))!;
  await expect.poll(async () => (await placeOf(page, lastId)).right).toBeLessThanOrEqual(WIDTH);
});

test('a conversation whose answers broke off opens at the message that can be sent again', async () => {
  const style = { width: 640 };
  const broken = (id: string, x: number): CanvasNode => ({
    ...node(id, 'claudeResponse', x, { content: 'The tr', streamStatus: 'error' }),
    position: { x, y: 400 },
    style,
  });
  // It has a text but is not marked as sent, unlike the questions in the other tests.
  const question = { ...node('question', 'claudeInput', 0, { userMessage: 'By train?' }), style };
  // The last answer lies from 1400 to 2040 and the question from 0 to 640. Both do not fit into
  // 1400 pixels at full size, so a view that kept to the answer would lose the question.
  const nodes = [question, broken('first', 0), broken('second', 700), broken('third', 1400)];
  const edges = nodes.slice(1).map(({ id }) => ({ id: `to-${id}`, source: 'question', target: id }));
  const page = await openCanvas({ graphs: { trip: { nodes, edges } } });
  await page.getByText('By train?').first().waitFor();
  const { left, right } = await placeOf(page, 'question');
  expect(left).toBeGreaterThanOrEqual(0);
  expect(right).toBeLessThanOrEqual(1400);
});

test('the way to the last message leads to the end of an answer that is higher than the window', async () => {
  const nodes = [
    { ...node('question', 'claudeInput', 0, { userMessage: 'Which trees?', interactionState: 'sent' }) },
    {
      ...node('answer', 'claudeResponse', 0, { content: 'A larch.\n\n'.repeat(80) }),
      position: { x: 0, y: 400 },
    },
  ];
  const edges = [{ id: 'line', source: 'question', target: 'answer' }];
  const viewport = { x: 200, y: 0, zoom: 1 };
  const page = await openCanvas({ graphs: { trip: { nodes, edges, viewport } } });
  await page.locator('[data-id="answer"]').waitFor();
  // The wheel acts where the mouse is, so the mouse has to be over the canvas first.
  await page.mouse.move(700, 450);
  await page.mouse.wheel(0, -4000);
  const wayBack = page.getByRole('button', { name: 'Last message' });
  await wayBack.click();
  // The button goes away once the end is in sight, and only then is the place measured.
  await wayBack.waitFor({ state: 'detached' });
  const { y, height } = (await page.locator('[data-id="answer"]').boundingBox())!;
  expect(y + height).toBeLessThan(900);
});

test('whoever opens a project writes in the message they see, behind what it holds already', async () => {
  const draft = (id: string, x: number, inputText = '') => node(id, 'claudeInput', x, { inputText });
  // The message out of sight comes last in the list, so that its order alone would choose the
  // wrong one.
  const nodes = [draft('seen', 100, 'Larch'), draft('aside', 3000, 'Oak')];
  const viewport = { x: 0, y: 0, zoom: 1 };
  const page = await openCanvas({ graphs: { trip: { nodes, edges: [], viewport } } });
  const seen = page.locator('[data-id="seen"] textarea');
  await page.locator('textarea:focus').waitFor();
  await page.keyboard.type(' or oak?');
  // Any focused field ends the wait above. This text proves both that it was the visible message
  // and that the cursor stood behind its draft.
  expect(await seen.inputValue()).toBe('Larch or oak?');
});
