import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { CanvasOptions } from '#desktop/testing/show-canvas.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import type { GraphController } from '../../controller/graph-controller.js';
import { keysOf } from '../../testing/provider-answers.js';

declare const window: { openGraph(): GraphController } & EventTarget;

async function open(type: string, data: NodeData, answers: CanvasOptions['answers'] = {}): Promise<Page> {
  const node = { id: 'node', type, position: { x: 0, y: 200 }, style: { width: 560 }, data };
  const page = await openCanvas({
    graphs: { trip: { nodes: [node], edges: [], viewport: { x: 40, y: 0, zoom: 1 } } },
    answers: { '/api/health/providers': () => keysOf('anthropic', 'google'), ...answers },
  });
  await page.locator('.react-flow__node').waitFor();
  return page;
}
const dataOf = (page: Page) => page.evaluate(() => window.openGraph().canvas.getNode('node')!.data);

test('a roundtable is sent as it is set up, without those who have no key', async () => {
  const bodies: Record<string, unknown>[] = [];
  const page = await open(
    'enhancedLumoraInput',
    { userMessage: 'Where to?' },
    {
      '/api/roundtable/stream': (route) => {
        bodies.push(route.request().postDataJSON());
        return route.fulfill({ status: 500, json: { error: 'Out of order' } });
      },
    },
  );
  await page.getByRole('checkbox', { name: 'GPT', disabled: true }).waitFor();
  // With nobody at the table, a model would make up what was said there.
  await page.getByRole('checkbox', { name: 'Claude' }).uncheck();
  await page.getByText('Choose the models that take part.').waitFor();
  await expect.poll(() => page.getByRole('button', { name: 'Send to Roundtable' }).isDisabled()).toBe(true);
  await page.getByRole('checkbox', { name: 'Claude' }).check();
  await page.getByRole('checkbox', { name: 'Gemini' }).check();
  await page.getByRole('radio', { name: 'Deep' }).check();
  const rounds = page.getByLabel('Follow-up rounds:');
  await rounds.fill('');
  await rounds.pressSequentially('12');
  await rounds.press('ArrowDown');
  await page.getByRole('checkbox', { name: 'Allow tool use' }).uncheck();
  await page.getByRole('button', { name: 'Send to Roundtable' }).click();

  await page.getByRole('alert').getByText('Out of order').waitFor();
  expect(bodies).toHaveLength(1);
  expect(bodies[0]).toMatchObject({
    message: 'Where to?',
    roundtableConfig: {
      ...{ gpt: false, claude: true, gemini: true, grok: false, local: false },
      ...{ synthesisDepth: 'deep', synthesisMode: 'lumora', toolMode: 'none', followUps: 11 },
    },
  });
  // The message is there to be sent again.
  await expect.poll(() => page.getByRole('textbox').inputValue()).toBe('Where to?');
  expect((await dataOf(page)).roundtableConfig).not.toHaveProperty('followUps');
});

test('a message by an agent goes to the chosen models, and only when told to', async () => {
  const page = await open('orchestratorInput', {
    userMessage: 'Compare',
    source: 'mcp-agent',
    threadId: 't1',
  });
  const sent: unknown[] = [];
  await page.exposeFunction('noteSent', (detail: unknown) => sent.push(detail));
  await page.evaluate(`window.addEventListener('kestrelbay:orchestrator-input-submit',
    (event) => window.noteSent(event.detail))`);
  await page.getByText('AI · Agent').waitFor();
  await page.getByRole('button', { name: 'Gemini', exact: true }).click();
  await page.getByRole('button', { name: 'Claude', exact: true }).click();
  expect((await dataOf(page)).selectedProviders).toEqual(['gemini']);

  const box = page.getByRole('textbox');
  await box.press('End');
  await box.press('Enter');
  await box.pressSequentially('both');
  expect(sent).toEqual([]);
  await box.press('Control+Enter');
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  expect(sent[0]).toEqual({
    ...{
      nodeId: 'node',
      content: 'Compare\nboth',
      providers: ['gemini'],
      source: 'mcp-agent',
      threadId: 't1',
    },
  });
});

test('a roundtable tells how it goes, and never that a broken one is complete', async () => {
  const results = [
    {
      ...{ provider: 'anthropic', model: 'claude-sonnet-5', text: 'North', latencyMs: 900 },
      thread: [{ type: 'toolCall', name: 'memory-search', args: { q: 'huts' }, result: 'None' }],
    },
    { provider: 'google', model: 'gemini-3', text: 'Error: No key', latencyMs: 12, thread: [] },
    { provider: 'openai', model: 'gpt-6', text: '', error: 'It declined to answer', latencyMs: 40 },
  ];
  const page = await open('enhancedLumoraResponse', { roundtableResults: results, cancelHandleId: 'node' });
  await page.evaluate(() => {
    const synthesisProcess = { stage: 'analyzing', progress: 50 };
    window.openGraph().canvas.updateNodeData('node', { synthesisProcess });
  });
  await page.getByText('Analyzing responses...').waitFor();
  await expect
    .poll(() => page.getByRole('listitem').allInnerTexts())
    .toEqual(['Claude\n900ms\nDone', 'Gemini\n12ms\nFailed', 'GPT\n40ms\nFailed']);
  await page.getByRole('button', { name: 'Cancel' }).click();
  await page.getByText('Canceled', { exact: true }).waitFor();

  await page.evaluate(() =>
    window.openGraph().canvas.updateNodeData('node', { canceled: undefined, error: 'The line is dead' }),
  );
  await page.getByRole('alert').getByText('The line is dead').waitFor();
  await expect.poll(() => page.getByText('Synthesis complete').count()).toBe(0);

  // Where tools were used, the way to the answer is open.
  await page.getByRole('button', { name: 'Show Details' }).click();
  await page.getByText('It declined to answer').waitFor();
  await page.getByRole('button', { name: 'Tool: memory-search' }).click();
  await page.getByRole('button', { name: 'Show args' }).click();
  await page.getByText('"q": "huts"').waitFor();

  // The message is about this answer, not about the synthesis.
  await page.getByRole('button', { name: 'Send to new node' }).last().press('Enter');
  await page.getByPlaceholder('Type your message to GPT...').waitFor();
  const edges = await page.evaluate(() => window.openGraph().canvas.getEdges());
  expect(edges).toMatchObject([{ source: 'node', data: { answerIndex: 2 } }]);
});
