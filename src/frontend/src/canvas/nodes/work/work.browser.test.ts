import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import type { GraphController } from '../../controller/graph-controller.js';

declare const window: { openGraph(): GraphController };

/** Answers as the model that sums up a conversation. */
const recap = vi.fn((_request: { messages: { content: string }[] }): object => ({}));

async function openNodes(...nodes: Pick<CanvasNode, 'id' | 'type' | 'data'>[]) {
  const placed = nodes.map((node, index) => ({ ...node, position: { x: index * 700, y: 0 } }));
  const page = await openCanvas({
    graphs: { trip: { nodes: placed, edges: [] } },
    answers: { '/api/memo/generate': (route) => recap(route.request().postDataJSON()) },
  });
  return { page, press: (name: string) => page.getByRole('button', { name, exact: true }).click() };
}

/** As it is saved. */
const dataOf = (page: Page): Promise<NodeData> =>
  page.evaluate(() => JSON.parse(JSON.stringify(window.openGraph().canvas.getNode('node')!.data)));

test('the user writes a decision, and changes it until it is made', async () => {
  const { page, press } = await openNodes({ id: 'node', type: 'decisionPoint', data: { status: 'pending' } });
  const options = page.getByPlaceholder('One option per line');
  await press('Edit question and options');
  await page.keyboard.type('Which way?');
  await options.fill('North\n\n South ');
  await press('Save');
  const [north, south] = (await dataOf(page)).options as { id: string; label: string }[];
  expect([north!.label, south!.label]).toEqual(['North', 'South']);

  await press('Edit question and options');
  await options.fill('East\nSouth');
  await press('Save');
  await press('South');
  await expect.poll(() => dataOf(page)).toMatchObject({ question: 'Which way?', selectedOption: south!.id });
});

test('a model sums up what was said on the canvas, for the user and for whoever goes on', async () => {
  const { page, press } = await openNodes(
    { id: 'answer', type: 'gptResponse', data: { content: 'Go north' } },
    { id: 'node', type: 'sessionSummary', data: {} },
  );
  recap.mockReturnValueOnce({ memo: '## Summary\nHalf', truncated: true });
  await press('Generate');
  await page.getByText('became too long').waitFor();
  const memo =
    '## Summary\nA **plan**.\n## Decisions\n- Go north\n  by train\n## Open Questions\nNone.\n## Next Steps\n1. Pack';
  recap.mockReturnValueOnce({ memo, model: 'm' });
  await press('Generate');
  await page.locator('strong', { hasText: 'plan' }).waitFor();
  expect(recap.mock.lastCall![0].messages[1]!.content).toBe('Assistant: [GPT]: Go north');
  await expect
    .poll(() => dataOf(page))
    .toMatchObject({
      summary: 'A **plan**.',
      decisions: ['Go north by train'],
      openQuestions: [],
      nextSteps: ['Pack'],
      generatedBy: 'm',
    });

  await page.evaluate(() =>
    window
      .openGraph()
      .canvas.setNodes((nodes) =>
        nodes.map((node) => (node.id === 'node' ? { ...node, type: 'handoff', data: {} } : node)),
      ),
  );
  recap.mockReturnValueOnce({ memo: '**The trip north**\n\n1. Book the hut\n2. Pack' });
  await press('Generate');
  await page.getByText('Book the hut').waitFor();
  const handoff = { title: 'The trip north', instructions: ['Book the hut', 'Pack'] };
  await expect.poll(() => dataOf(page)).toEqual(handoff);
  const again = async (memo: string) => {
    recap.mockReturnValueOnce({ memo });
    await press('Generate');
    await page.getByRole('dialog').getByRole('button', { name: 'Generate' }).click();
  };
  await again('I cannot do that.');
  await page.getByText('The model wrote no steps').waitFor();
  await expect.poll(() => dataOf(page)).toEqual(handoff);
  await again('1. Stay home');
  await page.getByText('Stay home').waitFor();
  await press('Take back');
  await page.getByText('Book the hut').waitFor();
  await expect.poll(() => dataOf(page)).toEqual(handoff);
});

test('a decision has one answer until it is reset', async () => {
  const options = [{ id: 'n', label: 'North' }, 'South'];
  const data = { question: 'Which way?', options, status: 'pending' };
  const { page, press } = await openNodes({ id: 'node', type: 'decisionPoint', data });
  await press('North');
  await page.getByText('Resolved').waitFor();
  await expect.poll(() => dataOf(page)).toMatchObject({ selectedOption: 'n', status: 'resolved' });
  await expect.poll(() => page.getByRole('button', { name: 'North' }).isDisabled()).toBe(true);

  await press('Reset');
  await press('South');
  await expect.poll(() => dataOf(page)).toMatchObject({ selectedOption: 'South', status: 'resolved' });

  await press('Reset');
  await press('+ Custom response...');
  await page.keyboard.type('  ');
  await page.keyboard.press('Control+Enter');
  await page.keyboard.type('Stay home ');
  await page.keyboard.press('Control+Enter');
  await page.getByText('Custom response', { exact: true }).waitFor();
  await expect.poll(() => dataOf(page)).toEqual({ ...data, customResponse: 'Stay home', status: 'resolved' });
});

test('work that was blocked goes on with its notes', async () => {
  const data = { title: 'Book the hut', instructions: ['Call Ann'] };
  const { page, press } = await openNodes({ id: 'node', type: 'handoff', data });
  await press('Start');
  await press('+ Add notes...');
  await page.keyboard.type('Two beds ');
  await page.getByPlaceholder('Reason...').fill(' Nobody answers');
  await page.keyboard.press('Enter');
  await page.getByText('Nobody answers').waitFor();
  await expect
    .poll(() => dataOf(page))
    .toEqual({ ...data, status: 'blocked', blockedReason: 'Nobody answers' });
  await press('Retry');
  await press('Complete');
  await page.getByText('Notes: Two beds').waitFor();
  const { completedAt } = await dataOf(page);
  await expect
    .poll(() => dataOf(page))
    .toEqual({ ...data, status: 'completed', notes: 'Two beds', completedAt });
  await press('Reset');
  await expect.poll(() => dataOf(page)).toEqual({ ...data, status: 'pending' });
});

test('a comparison follows its answers', async () => {
  const { page } = await openNodes(
    { id: 'a', type: 'claudeResponse', data: { content: 'Wait' } },
    {
      id: 'node',
      type: 'comparison',
      data: { sourceNodeIds: ['a', 'gone'], sections: [{ heading: 'Speed', winner: 'a' }] },
    },
  );
  const comparison = page.locator('.react-flow__node[data-id="node"]');
  await comparison.getByText('Compare 2 Responses').waitFor();
  await page.evaluate(() => window.openGraph().canvas.updateNodeData('a', { streamStatus: 'streaming' }));
  await comparison.getByText('Streaming...').waitFor();
  await comparison.getByText('Source node not found').waitFor();
  await expect.poll(() => comparison.getByText('Claude', { exact: true }).count()).toBe(2);
  await page.evaluate(() =>
    window.openGraph().canvas.updateNodeData('a', { content: 'Go', streamStatus: 'complete' }),
  );
  await comparison.getByText('Go', { exact: true }).waitFor();
});
