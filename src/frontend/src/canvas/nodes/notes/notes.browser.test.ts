import { json } from 'node:stream/consumers';
import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import type { GraphController } from '../../controller/graph-controller.js';

declare const window: { openGraph(): GraphController };

const node = (id: string, type: string, data: NodeData, y = 0): CanvasNode => ({
  id,
  type,
  position: { x: id === 'node' ? 700 : 0, y },
  // Without a width of their own, messages would be put in order, and the others out of sight.
  style: { width: 640 },
  data,
});
const dataOf = (page: Page) => page.evaluate(() => window.openGraph().canvas.getNode('node')!.data);

test('a memo sums up what leads to it, and goes to the transcript', async () => {
  const generate = vi.fn((_body: { messages: { content: string }[] }) => ({
    memo: 'Go **north**',
    truncated: true,
    model: 'm',
  }));
  const append = vi.fn((_body: unknown) => ({}));
  let problem = 'No key';
  const page = await openCanvas({
    graphs: {
      trip: {
        nodes: [
          node('picture', 'imageContext', {
            fileName: 'map.png',
            filePath: 'images/map.png',
            fileSize: 1536,
          }),
          node('profile', 'contextProfile', { identity: { name: 'Ada' } }),
          node('answer', 'grokResponse', { content: 'North' }, 300),
          node('question', 'grokInput', { userMessage: 'Which way?', interactionState: 'sent' }, 100),
          node('node', 'memo', { label: 'Memo', content: '' }),
        ],
        edges: [
          'profile-question',
          'picture-question',
          'question-answer',
          'answer-node',
          'node-question',
        ].map((id) => ({ id, source: id.split('-')[0]!, target: id.split('-')[1]! })),
        viewport: { x: 0, y: 250, zoom: 1 },
      },
    },
    answers: {
      '/api/memo/generate': (route) =>
        problem
          ? route.fulfill({ status: 500, json: { error: problem } })
          : generate(route.request().postDataJSON()),
      '/api/transcripts/append': (route) => append(route.request().postDataJSON()),
    },
  });
  const write = page.getByRole('button', { name: 'Generate Memo' });
  await write.click();
  await page.getByText('Error: No key').waitFor();
  problem = '';
  await write.click();
  await page.locator('strong', { hasText: 'north' }).waitFor();
  await page.getByText('its end is missing').waitFor();
  expect(generate.mock.calls[0]![0].messages[1]!.content).toMatch(
    /\n\nUser: Which way\?\n\nAssistant: \[Grok\] North\n\nUser: .*\n- Image: map\.png \(images\/map\.png\) - 1\.5 KB$/,
  );
  await vi.waitFor(() => expect(append).toHaveBeenCalled());
  expect(append.mock.calls[0]![0]).toMatchObject({
    graphId: 'trip',
    lines: [{ entryType: 'memo', text: 'Go **north**', extraTags: ['memo', 'type:memo'] }],
  });

  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Export .json' }).click();
  const exported = await json(await (await download).createReadStream());
  expect(exported).toMatchObject({ type: 'memo', provider: null, model: 'm', content: 'Go **north**' });
});

test('a display keeps its name when renaming is called off', async () => {
  const graph = { nodes: [node('node', 'textOutput', { runnerOutput: 'a+b' })], edges: [] };
  const page = await openCanvas({ graphs: { trip: graph } });
  const title = page.getByRole('button', { name: /Output Display/ });
  await title.click();
  const field = page.getByRole('textbox', { name: 'Title' });
  await expect.poll(() => field.inputValue()).toBe('Display');
  await field.fill('Other');
  await field.press('Escape');
  await title.and(page.locator(':focus')).press('Enter');
  await field.fill('Sums');
  await field.blur();
  await page.getByText('Sums').waitFor();
  await expect.poll(() => dataOf(page)).toMatchObject({ label: 'Sums' });
});

test('a display shows what the node before it says, and a page as it would look', async () => {
  const nodes = [node('answer', 'gptResponse', { content: 'Go **north**' }), node('node', 'textOutput', {})];
  const edges = [{ id: 'e', source: 'answer', target: 'node' }];
  const page = await openCanvas({ graphs: { trip: { nodes, edges } } });
  const display = page.locator('.react-flow__node[data-id="node"]');
  await display.locator('strong', { hasText: 'north' }).waitFor();
  const content = 'Here it is:\n```html\n<!doctype html><h1>Map</h1>\n```';
  await page.evaluate((content) => window.openGraph().canvas.updateNodeData('answer', { content }), content);
  await display.locator('iframe').waitFor();
  await display.getByRole('button', { name: 'View source' }).click();
  await display.getByText('Here it is:').waitFor();
});

test('a script can be written by the user and by agents, and is not run', async () => {
  const data = { label: 'Script', code: 'one', scriptOutput: { a: 1 } };
  const page = await openCanvas({ graphs: { trip: { nodes: [node('node', 'codeNode', data)], edges: [] } } });
  const source = page.getByLabel('Script source');
  await source.press('Home');
  await page.keyboard.type('two ');
  await expect.poll(() => source.inputValue()).toBe('two one');
  await expect.poll(() => dataOf(page)).toMatchObject({ code: 'two one' });
  await page.evaluate(() => window.openGraph().canvas.updateNodeData('node', { code: 'three' }));
  await vi.waitFor(async () => expect(await source.inputValue()).toBe('three'));
  await page.getByText('"a": 1').waitFor();
});

test('a model looks back on what it wrote, and its note is kept', async () => {
  const generate = vi.fn((_body: unknown) => ({ memo: 'The map was *upside down*.', model: 'm' }));
  const keep = vi.fn((_body: unknown) => ({}));
  let problem = 'No key';
  const page = await openCanvas({
    graphs: {
      trip: {
        nodes: [
          node('answer', 'claudeResponse', { content: 'North' }),
          node('node', 'sideQuest', { label: 'Side Quest', aside: null, status: 'idle' }),
        ],
        edges: [],
        viewport: { x: 0, y: 250, zoom: 1 },
      },
    },
    answers: {
      '/api/memo/generate': (route) =>
        problem
          ? route.fulfill({ status: 500, json: { error: problem } })
          : generate(route.request().postDataJSON()),
      '/api/side-quest-asides': (route) => keep(route.request().postDataJSON()),
      '/api/keystone2/list': () => ({ approved: [{ id: 'k', content: 'Tea' }], pending: [] }),
    },
  });
  const explore = page.getByRole('button', { name: 'Explore' });
  await page.getByText('No upstream connected').waitFor();
  await expect.poll(() => explore.isDisabled()).toBe(true);

  await page.evaluate(() =>
    window.openGraph().canvas.setEdges(() => [{ id: 'e', source: 'answer', target: 'node' }]),
  );
  await page.getByLabel('Include Layer 1 Context').check();
  await page.getByText('~217 tokens upstream (incl. Layer 1)').waitFor();
  await explore.click();
  await page.getByText('No key').waitFor();
  problem = '';
  await explore.click();
  await page.getByText('upside down').waitFor();
  expect(generate.mock.calls[0]![0]).toMatchObject({
    messages: [{ role: 'system' }, { role: 'user', content: '[claudeResponse] North' }],
    skipKeystones: false,
    targetGenus: 'anthropic',
    feature: 'side-quest-anthropic',
  });
  await vi.waitFor(() => expect(keep).toHaveBeenCalled());
  expect(keep.mock.calls[0]![0]).toMatchObject({ nodeId: 'node', genus: 'anthropic', authorModel: 'm' });
  await expect.poll(() => dataOf(page)).toMatchObject({ status: 'done', includeLayer1: true });
});
