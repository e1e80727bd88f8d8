import { expect, test } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { createTalkColumn, UNDRAWN_HEIGHT } from '#shared/graph/talk-column.js';

/** As an import leaves it: nobody has seen how tall its nodes are. */
function tellLongTalk(turns = 10): { nodes: CanvasNode[]; edges: CanvasEdge[] } {
  const takePlace = createTalkColumn(100);
  const nodes = Array.from({ length: turns }, (_, turn): CanvasNode[] => [
    {
      id: `question-${turn}`,
      type: 'claudeInput',
      position: takePlace(UNDRAWN_HEIGHT.question),
      data: { userMessage: `Where to on day ${turn}?`, interactionState: 'sent' },
    },
    {
      id: `answer-${turn}`,
      type: 'claudeResponse',
      position: takePlace(UNDRAWN_HEIGHT.answer),
      data: {
        content: `${turn}: ${'Along the coast.\n'.repeat(2 + (turn % 10))}`,
        timestamp: '2026-01-01T00:00:00Z',
      },
    },
  ]).flat();
  nodes.push({ id: 'next', type: 'claudeInput', position: takePlace(UNDRAWN_HEIGHT.question), data: {} });
  const edges = nodes.slice(1).map(({ id }, index) => ({ id, source: nodes[index]!.id, target: id }));
  return { nodes, edges };
}

test('a long conversation opens at its end, is seen at a glance, and what was deleted comes back', async () => {
  const page = await openCanvas({ graphs: { trip: tellLongTalk() } });
  const nodeOf = (id: string) => page.locator(`.react-flow__node[data-id="${id}"]`);
  const isWhole = async (id: string) => {
    const { x, y, width, height } = (await nodeOf(id).boundingBox())!;
    return width === 640 && x >= 0 && x + width <= 1400 && y >= 0 && y + height <= 900;
  };
  const showsEnd = async () =>
    (await isWhole('question-9')) && (await isWhole('answer-9')) && isWhole('next');
  await expect.poll(showsEnd).toBe(true);
  await page.locator('textarea:focus').waitFor();

  await page.getByRole('button', { name: 'Show all' }).click();
  await page.getByRole('button', { name: 'Where to on day 2?' }).click();
  await expect.poll(() => isWhole('question-2')).toBe(true);
  await page.getByRole('button', { name: 'Last message' }).click();
  await expect.poll(showsEnd).toBe(true);

  await nodeOf('answer-9').click({ position: { x: 300, y: 15 } });
  await page.keyboard.press('Delete');
  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  await nodeOf('answer-9').waitFor({ state: 'detached' });
  await page.keyboard.press('Control+z');
  await nodeOf('answer-9').waitFor();
  await expect.poll(() => page.locator('.react-flow__edge[data-id="next"]').count()).toBe(1);
});

test('a link leads to its message in a long conversation, however tall what stands above it turns out', async () => {
  const page = await openCanvas({ graphs: { trip: tellLongTalk(60) }, nodeId: 'question-30' });
  const question = page.locator('.react-flow__node[data-id="question-30"]');
  await question.getByText('Where to on day 30?').waitFor();
  const isInSight = async () => {
    const { x, y, width, height } = (await question.boundingBox())!;
    return x >= 0 && x + width <= 1400 && y > 60 && y + height < 900;
  };
  await expect.poll(isInSight).toBe(true);
  // All of the graph has been drawn by then.
  await page.waitForTimeout(2000);
  expect(await isInSight()).toBe(true);
});

test('what was read long ago costs nothing until the user is back there', async () => {
  const page = await openCanvas({ graphs: { trip: tellLongTalk(40) } });
  const answer = page.getByText('3: Along the coast.', { exact: true });
  await answer.waitFor({ state: 'attached' });
  await answer.waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Show all' }).click();
  await page.getByRole('button', { name: 'Where to on day 3?' }).click();
  await answer.waitFor();
});

test('what is added in an overview can be read', async () => {
  const page = await openCanvas({ graphs: { trip: tellLongTalk() } });
  await page.locator('textarea:focus').waitFor();
  await page.getByRole('button', { name: 'Show all' }).click();
  await page.getByRole('button', { name: 'Where to on day 2?' }).waitFor();
  await page.getByText('+ Memo', { exact: true }).click();
  const added = page.locator('.react-flow__node-memo');
  await expect.poll(async () => (await added.boundingBox())?.width).toBe(480);
});

test('when an answer has ended, its first line stays in sight above the next message', async () => {
  const graphs = {
    trip: { nodes: [{ id: 'first', type: 'claudeInput', position: { x: 0, y: 0 }, data: {} }], edges: [] },
  };
  const text = 'A boat at nine.\n\n'.repeat(19);
  const answers = { '/api/claude-chat/stream': () => ({ type: 'done', result: { text } }) };
  const page = await openCanvas({ graphs, answers });
  await page.locator('textarea').fill('When?');
  await page.keyboard.press('Enter');
  const next = page.locator('.react-flow__node-claudeInput', { hasText: 'Your turn...' });
  await next.locator('textarea:focus').waitFor();
  await page.waitForTimeout(1000);
  const answer = (await page.locator('.react-flow__node-claudeResponse').boundingBox())!;
  const { y } = (await next.boundingBox())!;
  // Otherwise there was no reason to move.
  expect(y).toBeLessThan(800);
  expect(y).toBeGreaterThan(650);
  expect(answer.y).toBeGreaterThan(60);
});
