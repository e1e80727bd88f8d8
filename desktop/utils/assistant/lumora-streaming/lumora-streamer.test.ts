import { expect, test } from 'vitest';
import { MODELS, startTestTurns } from './test-turns.js';

const { play, provider, sent, settings, lastPayloadInspection } = await startTestTurns();

const PNG = 'data:image/png;base64,iVBORw0KGgo=';

test.each(MODELS)(
  '%s speaks, uses tools and speaks on, and the caller sees what is returned',
  async (model) => {
    const note = { tool: 'add_note', arguments: { text: 'Tea' } };
    provider.reply(['I add it.', note, { tool: 'look' }], { usage: { input: 900, output: 7 } });
    provider.reply('Done.', { usage: { input: 950, output: 2 } });
    const turn = await play({ model });

    expect(turn).toMatchObject({
      model,
      assistantText: 'I add it.\n\nDone.',
      textSeams: 1,
      stopReason: 'complete',
      usage: { inputTokens: 1850, outputTokens: 9, calls: 2 },
      toolCalls: [
        {
          name: 'add_note',
          args: { text: 'Tea' },
          result: '{"done":"add_note"}',
          status: 'success',
          textPosAtCall: 9,
        },
        { name: 'look', textPosAtCall: 9 },
      ],
    });
    expect(turn.error).toBeUndefined();
    expect(turn.shown).toBe(turn.assistantText);
    const { id } = turn.toolCalls[0]!;
    expect(turn.events.filter(({ type }) => type !== 'delta')).toMatchObject([
      { type: 'tool-start', tool: { id, name: 'add_note', args: { text: 'Tea' } }, textPosAtCall: 9 },
      {
        type: 'tool-result',
        tool: { id, name: 'add_note' },
        status: 'success',
        result: '{"done":"add_note"}',
      },
      { type: 'tool-start', tool: { name: 'look' } },
      { type: 'tool-result', tool: { name: 'look' } },
    ]);
    expect(lastPayloadInspection.request).toMatchObject({ model, toolCount: 3, toolMode: 'auto' });
  },
);

test.each(MODELS)('%s, made to call a tool, changes nothing before it calls freely', async (model) => {
  const note = { tool: 'add_note', arguments: { text: 'Tea' } };
  for (const calls of [[note, { tool: 'list_canvas_nodes' }], [note]]) provider.reply(calls);
  const { ran, toolCalls } = await play({ model, toolChoice: 'any' });
  expect(ran.map(({ name }) => name)).toEqual(['list_canvas_nodes', 'add_note']);
  expect(toolCalls).toHaveLength(2);
  expect(sent(0)).toMatch(/"any"|"required"|"ANY"/);
  expect(sent(1)).not.toMatch(/"any"|"required"|"ANY"/);
});

test.each([false, true])(
  'a model that takes its thoughts back only beneath an unchanged beginning goes on, masked: %s',
  async (redactPII) => {
    settings.redactPII = redactPII;
    provider.reply([{ thinking: 'A look first.' }, { tool: 'look' }]);
    provider.reply([{ thinking: 'Now the note.' }, { tool: 'add_note' }]);
    provider.reply('Done.');
    const executeTool = async () => 'From: Ada Lovelace, ada@example.org';
    const { error, assistantText } = await play({
      model: 'claude-fable-5-1',
      toolChoice: 'any',
      messages: ['Whose boat?', "Ada Lovelace's.", 'Note it'].map((content, index) => ({
        role: index % 2 ? 'assistant' : 'user',
        content,
      })),
      executeTool,
    });
    expect([error, assistantText]).toEqual([undefined, 'Done.']);
  },
);

test.each(MODELS)('%s sees the picture of the user and that of a tool', async (model) => {
  provider.reply([{ tool: 'look' }, { tool: 'add_note' }]);
  await play({
    model,
    attachedImage: { dataUrl: PNG },
    async onSpecialTool(name) {
      if (name !== 'look') return null;
      const source = { type: 'base64', media_type: 'image/png', data: 'c2NyZWVu' } as const;
      return { resultText: '{"shown":true}', imageBlock: { type: 'image', source } };
    },
  });
  expect(sent(0)).toContain('iVBORw0KGgo=');
  expect(sent(1)).toContain('c2NyZWVu');
});

test.each(MODELS)('what %s has said and done before it breaks off is kept, and billed', async (model) => {
  provider.reply(['I add it.', { tool: 'add_note' }]);
  provider.reply('One, two, three, four, five, six.', { breakdown: 'Out of order' });
  const turn = await play({ model });
  expect(turn.error).toContain('Out of order');
  expect(turn.assistantText).toMatch(/^I add it\.\n\nOne, two/);
  expect(turn.shown).toBe(turn.assistantText);
  expect(turn.toolCalls).toMatchObject([{ name: 'add_note', status: 'success' }]);
  const tokens = expect.toSatisfy((count) => count > 0);
  expect(turn.spentByCall[1]).toMatchObject({ model, inputTokens: tokens, outputTokens: tokens });
});

test('a turn stops at once, but for the tools of its answer, and what it has cost is told', async () => {
  const reader = new AbortController();
  provider.reply('One, two, three, four, five.', { pauseMs: 20, usage: { input: 900 } });
  const writeEvent = () => reader.abort();
  const halved = await play({ signal: reader.signal, writeEvent });
  expect(halved).toMatchObject({ assistantText: 'One, ', usage: { inputTokens: 900, calls: 1 } });
  expect(halved.error).toBeUndefined();
  await expect.poll(() => provider.requests[0]?.cancelled).toBe(true);

  provider.reset();
  const worker = new AbortController();
  provider.reply([{ tool: 'look' }, { tool: 'add_note' }]);
  const executeTool = async () => worker.abort() ?? 'Done';
  const { toolCalls, error } = await play({ signal: worker.signal, executeTool });
  expect([toolCalls.length, error, provider.requests.length]).toEqual([2, undefined, 1]);
});

test.each(MODELS)('%s declines, or runs out of words: the caller learns not to ask again', async (model) => {
  provider.refuse();
  expect(await play({ model })).toMatchObject({ stopReason: 'refused', error: expect.any(String) });
  provider.reply([{ thinking: 'Hm.' }], { outOfTokens: true });
  expect(await play({ model })).toMatchObject({ assistantText: '', error: expect.stringContaining('limit') });
  provider.reply('One, two', { outOfTokens: true });
  expect(await play({ model })).toMatchObject({ assistantText: 'One, two', stopReason: 'truncated' });
});

test('blank pieces are neither shown nor sent again', async () => {
  provider.reply(['\n\n', { tool: 'look' }, '\n']);
  const messages = [
    { role: 'user', content: 'Hi' },
    { role: 'assistant', content: '\n' },
    { role: 'user', content: 'Look' },
  ];
  const { shown, assistantText } = await play({ messages });
  expect(shown).toBe(assistantText);
  expect(assistantText).toMatch(/^This is a/);
  expect(provider.requests[0]?.body.messages).toHaveLength(2);
});

test('thoughts are shown to who wants them', async () => {
  const thoughts = [{ thinking: 'A note?' }, 'Yes.', { thinking: 'Or two?' }, 'No.'];
  provider.reply(thoughts);
  expect((await play()).thinkingText).toBe('');
  settings.anthropicShowThinking = true;
  provider.reply(thoughts);
  const { thinkingText, assistantText, textSeams } = await play();
  expect([thinkingText, assistantText, textSeams]).toEqual(['A note?\n\nOr two?', 'Yes.\n\nNo.', 1]);
  expect(provider.requests.at(-1)?.body).toMatchObject({
    thinking: { type: 'adaptive' },
    max_tokens: 64_000,
  });
  await play({ model: 'gpt-4o' });
  expect(provider.requests.at(-1)?.body).toMatchObject({ max_tokens: 16_384 });
});

test('a conversation that the model cannot hold goes on without its beginning', async () => {
  const say = (from: number, to: number) =>
    Array.from({ length: to - from }, (_, index) => ({
      role: index % 2 ? 'assistant' : 'user',
      content: `${from + index} ${'x'.repeat(100)}`,
    }));
  const firstSent = () => JSON.stringify((provider.requests.at(-1)!.body.messages as unknown[])[0]);
  provider.fail(400, 'prompt is too long: 208310 tokens > 200000 maximum');
  expect((await play({ messages: say(0, 41) })).error).toBeUndefined();
  const begin = firstSent();
  expect(begin).toMatch(/"user".*: (2\d) messages before this one did not fit\.\]\\n\\n\1 x/);

  // What the provider knows already stays as it was, and nothing is refused a second time.
  provider.requests.length = 0;
  await play({ messages: say(0, 43) });
  expect([provider.requests.length, firstSent()]).toEqual([1, begin]);

  provider.fail(400, 'prompt is too long: 208310 tokens > 200000 maximum');
  expect((await play({ model: 'claude-opus-5', messages: say(0, 1) })).error).toContain('too long');
  provider.fail(400, 'max_tokens: 70000 > 64000, which is the maximum allowed number of output tokens');
  expect((await play({ model: 'claude-opus-5', messages: say(0, 41) })).error).toContain('max_tokens');
});

test.each([
  ['claude-opus-4-8', 400, 'input length and `max_tokens` exceed context limit: 197202 + 16384 > 200000'],
  ['claude-sonnet-4-6', 413, 'Request exceeds the maximum size'],
  ['gpt-4o', 400, "This model's maximum context length is 128000 tokens. However, your messages resulted in"],
  ['gpt-6-astra', 400, 'Your input exceeds the context window of this model. Please adjust your input'],
  ['gpt-5.5', 400, 'Input tokens exceed the configured limit of 272000 tokens.'],
  ['gpt-5.4', 429, 'Request too large for gpt-5.4 on tokens per min (TPM): Limit 30000, Requested 45000.'],
  ['gemini-2.5-pro', 400, 'The input token count (1200000) exceeds the maximum number of tokens allowed'],
  ['gemini-2.5-flash', 400, 'Request payload size exceeds the limit: 20971520 bytes.'],
  ['grok-3', 400, "This model's maximum prompt length is 131072 but the request contains 537812 tokens."],
  [
    'gpt-4.1',
    400,
    'request (9000 tokens) exceeds the available context size (4096 tokens), try increasing it',
  ],
  ['gpt-4.1-mini', 500, 'Context size has been exceeded.'],
])('%s refuses a long conversation with %i: %s', async (model, status, message) => {
  const messages = ['Hi', 'Hello', 'Note it'].map((content, index) => ({
    role: index % 2 ? 'assistant' : 'user',
    content,
  }));
  provider.fail(status, message);
  expect((await play({ model, messages })).error).toBeUndefined();
  expect(sent()).not.toContain('Hello');
});

test.each([
  ['claude-opus-4-7-1m', { provider: 'anthropic', model: 'claude-opus-4-7', contextVariant: '1m' }],
  ['o3', { provider: 'openai', model: 'o3', error: 'OpenAI API key not configured.' }],
  ['grok-4.5', { provider: 'xai', error: 'xAI API key not configured.' }],
  ['o0', { provider: 'unknown', error: expect.stringContaining("Provider 'unknown' is not yet supported") }],
  ['Claude-3', { provider: 'unknown' }],
  ['', { provider: 'unknown' }],
  [
    'local:',
    { provider: 'local', model: 'local:', error: expect.stringContaining('not available in this build') },
  ],
])('%j is played by whom it belongs to, if there is a key', async (model, expected) => {
  Object.assign(settings, { openaiApiKey: '', xaiApiKey: '' });
  expect(await play({ model })).toMatchObject(expected);
});

test('who has their data masked in chats has it masked here, and no mask stays in their texts', async () => {
  settings.redactPII = true;
  provider.reply([{ tool: 'look' }]);
  provider.reply([{ tool: 'add_note', arguments: { text: 'Write [EMAIL 2]' } }]);
  const { toolCalls } = await play({
    systemPrompt: 'You serve ann@example.org.',
    messages: [{ role: 'user', content: 'Write bob@example.org' }],
    executeTool: async () => ({ found: 'eve@example.org' }),
  });
  expect(sent()).toContain('found');
  expect(sent()).not.toContain('@example.org');
  // The user reads what was found.
  expect(toolCalls).toMatchObject([
    { result: '{"found":"eve@example.org"}' },
    { args: { text: 'Write bob@example.org' } },
  ]);
});
