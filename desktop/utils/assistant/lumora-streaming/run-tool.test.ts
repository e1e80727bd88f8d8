import { expect, test } from 'vitest';
import { MODELS, startTestTurns } from './test-turns.js';

const { play, provider, sent } = await startTestTurns();

test('a call is on record before its tool runs, and its result before the model goes on', async () => {
  const order: string[] = [];
  provider.reply([{ tool: 'add_note' }]);
  await play({
    async writeEvent({ type }) {
      await new Promise((resolve) => setTimeout(resolve, 20));
      if (type !== 'delta') order.push(`${type}, ${provider.requests.length} asked`);
    },
    executeTool: async () => order.push('run'),
  });
  expect(order).toEqual(['tool-start, 1 asked', 'run', 'tool-result, 1 asked']);
});

test('a model that repeats itself writes once, may read and arrange again, and has to come to an end', async () => {
  for (let round = 0; round < 3; round++) provider.reply([{ tool: 'add_note' }, { tool: 'add_note' }]);
  provider.reply('One note.');
  const { ran, toolCalls, assistantText } = await play();
  expect([ran.length, toolCalls.length, assistantText]).toEqual([1, 1, 'One note.']);
  expect(sent(1)).toContain('NOT run again');
  expect(sent()).toContain('"tool_choice":{"type":"none"}');

  provider.reset();
  const repeated = [{ tool: 'list_canvas_nodes' }, { tool: 'auto_layout_graph' }];
  for (const tool of [...repeated, ...repeated]) provider.reply([tool]);
  expect((await play()).ran).toHaveLength(4);
});

test('the fiftieth round has to answer', async () => {
  for (let note = 0; note < 60; note++)
    provider.reply([{ tool: 'add_note', arguments: { text: `${note}` } }]);
  expect((await play()).ran).toHaveLength(49);
  expect(provider.requests).toHaveLength(50);
  expect(sent()).toContain('tool-call budget for this turn is used up');
});

test.each(MODELS)('a call that %s did not finish is not run', async (model) => {
  const half = { tool: 'add_note', arguments: '{"text":"On' };
  provider.reply([{ tool: 'look' }, half], { outOfTokens: true });
  expect((await play({ model })).toolCalls).toMatchObject([{ name: 'look' }]);
  expect(sent()).toContain('section by section');
});

const long = (length: number) => 'x'.repeat(length);

test.each([
  ['a text', { executeTool: async () => 'Tea' }, 'success', 'Tea', 'Tea'],
  ['an error', { executeTool: async () => ({ error: 'Gone' }) }, 'error', '{"error":"Gone"}', 'Gone'],
  [
    'nothing',
    { executeTool: async () => undefined },
    'error',
    'Tool error: the tool gave no result',
    'no result',
  ],
  [
    'no executor',
    { executeTool: undefined },
    'error',
    'Tool executor not available for look.',
    'not available',
  ],
  [
    'a failure',
    { onSpecialTool: () => Promise.reject(new Error('Broken')) },
    'error',
    'Tool error: Broken',
    'Tool error: Broken',
  ],
  [
    'a long text',
    { executeTool: async () => long(70_000) },
    'success',
    `${long(4000)}\n\n[wire-truncated; full result retained server-side]`,
    `"${long(60_000)}\\n\\n[truncated by lumora-streaming: original payload exceeded 60 KB]"`,
  ],
  [
    'a long text of a special tool',
    { onSpecialTool: async () => ({ resultText: long(70_000), isError: true }) },
    'error',
    `${long(4000)}\n\n[wire-truncated; full result retained server-side]`,
    `"${long(70_000)}"`,
  ],
])('of %s, the user and the model learn what they need', async (_, runners, status, result, told) => {
  provider.reply([{ tool: 'look' }]);
  expect((await play(runners)).toolCalls).toMatchObject([{ status, result }]);
  expect(sent()).toContain(told);
  expect(sent().includes('"is_error":true')).toBe(status === 'error');
});
