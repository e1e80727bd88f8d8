import { setTimeout as pause } from 'node:timers/promises';
import { beforeEach, expect, test } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { BUDGET_NOTE, SYNTHESIS_NOTE } from '../../../utils/models/tool-loop/tool-loop-notices.js';
import { startChatServer } from '../chat-test-server.js';

const ran: string[] = [];
const run = (name: string) => (args: JsonRecord) => {
  ran.push(name);
  return { name, ...args };
};
const PNG = { type: 'image', source: { type: 'base64', media_type: 'image/png', data: 'iVBORw0KGgo=' } };

const chat = await startChatServer({
  'memory-search': run('memory-search'),
  write_file_content: run('write_file_content'),
  'notes.find': run('notes.find'),
  'fs-read': () => ({ error: 'No such file' }),
  read_file_content: () => ({ content: 'x'.repeat(3_000_000) }),
  'fetch-notebook-image': () =>
    Object.defineProperty({ sizeBytes: 8 }, '_imageForClaude', { value: PNG, enumerable: false }),
  screenshot: () => Object.defineProperty({ result: 'The pier' }, '_imageForClaude', { value: [PNG] }),
});
const { provider, settings, savedTurns, usageRecords } = chat;
const defaults = { ...settings };

beforeEach(() => {
  Object.assign(settings, defaults, { preferredModel: 'claude-sonnet-5' });
  provider.reset();
  for (const list of [ran, savedTurns, usageRecords]) list.length = 0;
});

const user = (content: unknown) => ({ role: 'user', content });
const ask = (body: JsonRecord = {}, init?: RequestInit) =>
  chat.stream('/chat/stream', { messages: [user('What did we plan?')], ...body }, init);
const typesOf = (events: JsonRecord[]) => events.map(({ type }) => type);
const sentText = (index = -1) => JSON.stringify(provider.requests.at(index)?.body);

const MODELS = [
  ['claude-sonnet-5', 'anthropic'],
  ['gpt-5.5', 'openai'],
  ['gpt-6-astra', 'openai'],
  ['gemini-2.5-flash', 'google'],
  ['grok-4.5', 'xai'],
] as const;

test.each(MODELS)('%s answers, and the answer is accounted for and remembered', async (model, name) => {
  settings.preferredModel = model;
  provider.reply('We planned a trip.', { usage: { input: 900, output: 7, cacheRead: 600 } });
  const history = [user('Hello'), { role: 'assistant', content: 'An earlier answer' }];
  const events = await ask({
    messages: [...history, user('What did we plan?')],
    currentProjectId: 'p1',
    currentGraphId: 'g1',
    feature: ' roundtable ',
  });

  const usage = { inputTokens: 900, outputTokens: 7, cacheReadTokens: 600, cacheCreationTokens: 0 };
  expect(events).toEqual([
    {
      type: 'usage',
      provider: name,
      model,
      ...usage,
      contextVariant: 'standard',
      timestamp: expect.any(String),
    },
    { type: 'assistantText', text: 'We planned a trip.' },
    { type: 'done', result: { text: 'We planned a trip.' } },
  ]);
  expect(savedTurns).toEqual([
    {
      userMessage: 'What did we plan?',
      assistantMessage: 'We planned a trip.',
      provider: name,
      model,
      projectId: 'p1',
      currentGraphId: 'g1',
      actor: undefined,
    },
  ]);
  expect(usageRecords).toMatchObject([
    { provider: name, model, usage, route: '/api/chat/stream', feature: 'roundtable', projectId: 'p1' },
  ]);
});

test.each(MODELS)('%s calls tools until it can answer', async (model) => {
  settings.preferredModel = model;
  provider.reply([
    'Let me look.',
    { tool: 'memory-search', arguments: { query: 'trip' } },
    { tool: 'fs-read', arguments: { path: 'plan.md' } },
  ]);
  provider.reply('We planned a trip.');
  const events = await ask();

  const [search, read] = events.filter(({ type }) => type === 'tool-start').map(({ tool }) => tool);
  expect(events.slice(1, -3)).toEqual([
    { type: 'assistantText', text: 'Let me look.' },
    {
      type: 'tool-start',
      tool: { id: expect.any(String), name: 'memory-search', args: { query: 'trip' } },
    },
    {
      type: 'tool-result',
      tool: { id: search.id, name: 'memory-search' },
      status: 'success',
      result: { name: 'memory-search', query: 'trip' },
    },
    { type: 'tool-start', tool: { id: expect.any(String), name: 'fs-read', args: { path: 'plan.md' } } },
    {
      type: 'tool-result',
      tool: { id: read.id, name: 'fs-read' },
      status: 'error',
      result: { error: 'No such file' },
    },
  ]);
  expect(typesOf(events.slice(-3))).toEqual(['usage', 'assistantText', 'done']);
  for (const said of ['Let me look.', 'Tool \\"memory-search\\" completed', 'No such file']) {
    expect(sentText()).toContain(said);
  }
  expect(savedTurns[0]?.assistantMessage).toBe('Let me look.\nWe planned a trip.');
});

test('silence is no answer', async () => {
  provider.reply([]);
  expect((await ask()).at(-1)).toMatchObject({ type: 'error', error: expect.stringContaining('Send your') });
  expect(usageRecords).toHaveLength(1);
  provider.reply([{ tool: 'memory-search' }]);
  provider.reply([]);
  expect((await ask()).slice(-2)).toMatchObject([{ notice: true }, { type: 'done', result: { text: '' } }]);
});

test('a call made twice is not run twice, and a model that goes in circles has to answer', async () => {
  const search = { tool: 'memory-search', arguments: { query: 'trip' } };
  const write = { tool: 'write_file_content', arguments: { path: 'a' } };
  provider.reply([search, search, write, write]);
  provider.reply([write]);
  provider.reply([write]);
  provider.reply(['That is all.', search]);
  const events = await ask();

  const results = events.filter(({ type }) => type === 'tool-result');
  expect(results.map(({ status, result }) => [status, result.action])).toEqual([
    ['success', undefined],
    ['blocked', 'replay'],
    ['success', undefined],
    ['blocked', 'block'],
    ['blocked', 'block'],
    ['blocked', 'block'],
  ]);
  expect(results[1].result.matchedToolId).toBeNull();
  expect(results[5].result.matchedToolId).toBe(results[2].tool.id);
  expect(ran).toEqual(['memory-search', 'write_file_content']);
  expect(events.at(-1)).toEqual({ type: 'done', result: { text: 'That is all.' } });

  const [first, last] = [provider.requests[0]!.body, provider.requests.at(-1)!.body];
  // What has changed would be billed in full once more, with all that follows.
  expect([last.tools, last.system]).toEqual([first.tools, first.system]);
  expect(last.tool_choice).toEqual({ type: 'none' });
  expect((last.messages as JsonRecord[]).at(-1)?.content).toMatch(SYNTHESIS_NOTE);
});

test('a model that never stops calling tools has to answer in the hundredth round', async () => {
  for (let page = 1; page <= 99; page++) provider.reply([{ tool: 'memory-search', arguments: { page } }]);
  provider.reply('Enough.');
  const events = await ask();
  expect(ran).toHaveLength(99);
  expect(events.at(-1)).toEqual({ type: 'done', result: { text: 'Enough.' } });
  const { tool_choice, messages } = provider.requests[99]!.body as JsonRecord & { messages: JsonRecord[] };
  expect(tool_choice).toEqual({ type: 'none' });
  expect(messages.at(-1)?.content).toContain(BUDGET_NOTE);
});

test('a file that no model can hold does not end the turn', async () => {
  provider.reply([{ tool: 'read_file_content' }]);
  provider.reply('A long one.');
  expect((await ask()).at(-1)).toEqual({ type: 'done', result: { text: 'A long one.' } });
  expect(sentText()).toContain('The result goes on: it has 3000014 characters');
  expect(sentText().length).toBeLessThan(100_000);
});

test('a line break before a call counts as no text', async () => {
  provider.reply(['\n\n', { tool: 'memory-search' }]);
  provider.reply('Found.');
  expect(typesOf(await ask()).slice(0, 2)).toEqual(['usage', 'tool-start']);
  expect(provider.requests[1]?.body.messages).toMatchObject([{ role: 'user' }, { role: 'user' }]);
});

test.each(['claude-sonnet-5', 'gpt-5.5', 'gpt-6-astra', 'grok-4.5'])(
  'a call of %s with unfinished arguments never reaches the tool',
  async (model) => {
    settings.preferredModel = model;
    provider.reply([{ tool: 'write_file_content', arguments: '{"path":"a' }], { outOfTokens: true });
    provider.reply('Sorry.');
    const events = await ask();
    expect(events).toContainEqual({
      type: 'tool-result',
      tool: expect.objectContaining({ name: 'write_file_content' }),
      status: 'error',
      result: {
        error: expect.stringMatching(/^Malformed JSON arguments: .+(: \{"path":"a|the middle of them)$/),
      },
    });
    expect(ran).toEqual([]);
    expect(sentText()).toContain('Re-issue the call with well-formed JSON arguments');
  },
);

test.each(MODELS)('a failure of %s ends the stream with an error that tells no key', async (model, name) => {
  settings.preferredModel = model;
  provider.fail(401, `Incorrect API key provided: ${name}-secret.`);
  const events = await ask();
  expect(events).toEqual([
    {
      type: 'error',
      error: expect.stringMatching(/^(401 )?Incorrect API key provided: \[key\]\.( \(.*\))?$/),
    },
  ]);
  expect(provider.requests).toHaveLength(1);
});

test.each(['claude-sonnet-5', 'o4-mini', 'mystery'])('%s without its key asks nobody else', async (model) => {
  Object.assign(settings, { preferredModel: model, anthropicApiKey: '' });
  expect(await ask()).toEqual([{ type: 'error', error: `No API key configured for model: ${model}` }]);
  expect(provider.requests).toEqual([]);
});

test.each([
  ['claude-sonnet-5', 'cyber', '(safety classifier, category: cyber)'],
  ['claude-sonnet-5', undefined, '(safety classifier, category: unspecified)'],
  ['gpt-5.5', undefined, 'I cannot help with that.'],
  ['gpt-6-astra', undefined, 'I cannot help with that.'],
  ['gemini-2.5-flash', undefined, '(safety classifier, category: safety)'],
])('a refusal of %s (%s) is no blank answer', async (model, category, shown) => {
  settings.preferredModel = model;
  provider.refuse(category);
  const [, notice, done] = await ask();
  expect(notice.text).toContain(shown);
  expect(done).toEqual({ type: 'done', result: { text: '' } });
  expect(savedTurns[0]?.assistantMessage).toBe('');
});

test('the large context and the safety fallback are asked for where a model has them', async () => {
  settings.preferredModel = 'claude-opus-4-8-1m';
  expect((await ask())[0]).toMatchObject({ model: 'claude-opus-4-8', contextVariant: '1m' });
  expect(usageRecords).toMatchObject([{ model: 'claude-opus-4-8', contextVariant: '1m' }]);
  settings.preferredModel = 'claude-fable-5-1';
  await ask();
  const [large, fable] = provider.requests;
  expect(large?.headers['anthropic-beta']).toBe('context-1m-2025-08-07');
  expect(large?.body).toMatchObject({ model: 'claude-opus-4-8', max_tokens: 16384 });
  // It always thinks, which takes its part of the limit.
  expect(fable?.body.max_tokens).toBe(64_000);
  expect(fable?.headers['anthropic-beta']).toBe('server-side-fallback-2026-06-01');
  expect(fable?.body.fallbacks).toEqual([{ model: 'claude-opus-4-8' }]);
});

test('nobody pays for thoughts that nobody asked for, nor takes half an answer for a whole one', async () => {
  provider.reply('We planned', { outOfTokens: true });
  expect((await ask()).at(-1)).toEqual({ type: 'done', result: { text: 'We planned', truncated: true } });
  expect(provider.requests[0]?.body.thinking).toEqual({ type: 'disabled' });
});

test('what Claude is sent stays cached for an hour', async () => {
  await ask();
  const mark = { type: 'ephemeral', ttl: '1h' };
  const { system, tools } = provider.requests[0]!.body as { system: JsonRecord[]; tools: JsonRecord[] };
  expect(system).toMatchObject([{ cache_control: mark }]);
  expect(tools.map((tool) => [tool.name, tool.cache_control])).toEqual([
    ['fetch-notebook-image', undefined],
    ['fs-read', undefined],
    ['memory-search', undefined],
    ['read_file_content', undefined],
    ['screenshot', undefined],
    ['write_file_content', mark],
  ]);
});

test.each([
  ['claude-sonnet-5', PNG, false],
  ['gpt-5.5', { type: 'image_url', image_url: { url: 'data:image/png;base64,iVBORw0KGgo=' } }, false],
  ['gpt-6-astra', { type: 'input_image', image_url: 'data:image/png;base64,iVBORw0KGgo=' }, false],
  ['grok-4.5', { type: 'image_url', image_url: { url: 'data:image/png;base64,iVBORw0KGgo=' } }, false],
  ['gemini-2.5-flash', { inlineData: { mimeType: 'image/png', data: 'iVBORw0KGgo=' } }, true],
])('%s gets pictures in its own form, and tools whose names it takes', async (model, image, takesDots) => {
  settings.preferredModel = model;
  const events = await ask({ messages: [user([{ type: 'text', text: 'Look' }, PNG])] });
  expect(events.at(-1).type).toBe('done');
  expect(sentText()).toContain(JSON.stringify(image));
  expect(sentText().includes('"name":"notes.find"')).toBe(takesDots);
});

test('a picture from the notebook is shown to Claude, and to nobody as text', async () => {
  for (const model of ['claude-sonnet-5', 'gpt-5.5']) {
    settings.preferredModel = model;
    provider.reply([{ tool: 'fetch-notebook-image' }]);
    const events = await ask();
    expect(events.find(({ type }) => type === 'tool-result').result).toEqual({ sizeBytes: 8 });
  }
  const lastOf = (index: number) => (provider.requests[index]!.body.messages as JsonRecord[]).at(-1)?.content;
  expect(lastOf(1)).toEqual([{ type: 'text', text: expect.stringContaining('{"sizeBytes":8}') }, PNG]);
  expect(lastOf(3)).toEqual(expect.stringContaining('{"sizeBytes":8}'));
});

const IMAGE_URL = { type: 'image_url', image_url: { url: 'data:image/png;base64,iVBORw0KGgo=' } };

test.each([
  ['claude-sonnet-5', PNG],
  ['gpt-5.5', IMAGE_URL],
  ['grok-4.3', IMAGE_URL],
  ['gemini-2.5-flash', { inlineData: { mimeType: 'image/png', data: 'iVBORw0KGgo=' } }],
])("a picture from one of the user's servers is shown to %s", async (model, image) => {
  settings.preferredModel = model;
  provider.reply([{ tool: 'screenshot' }]);
  const events = await ask();
  expect(events.find(({ type }) => type === 'tool-result').result).toEqual({ result: 'The pier' });
  expect(sentText()).toContain('The pier');
  expect(sentText()).toContain(JSON.stringify(image));
});

test('the prompt: date, Lumora, recall, tools, then the memories and instructions of the request', async () => {
  const messages = [
    { role: 'system', content: ' Memories \n' },
    user('Hi'),
    { role: 'system', content: 'Rhyme.' },
  ];
  await ask({ messages });
  await ask({ messages, toolMode: 'none' });
  const [withTools, without] = provider.requests.map(({ body }) => (body.system as JsonRecord[])[0]?.text);
  expect(withTools).toMatch(
    /^Current date and time: .*You are Lumora, an AI assistant running .*Recalling shared history.*\*\*TOOL USAGE:\*\*.*\n\nMemories\n\nRhyme\.$/s,
  );
  expect(without).not.toContain('TOOL USAGE');
  expect(without).toContain('No tools are available');
  expect(provider.requests[1]?.body).toMatchObject({ messages: [user('Hi')] });
  expect(provider.requests[1]?.body).not.toHaveProperty('tools');
});

test('with redaction on, no e-mail address leaves', async () => {
  settings.redactPII = true;
  await ask({
    messages: [{ role: 'system', content: 'Ask ada@example.org' }, user('Write to bob@example.org')],
  });
  expect(sentText()).not.toContain('@example.org');
  expect(sentText()).toContain('Write to [EMAIL 2]');
  expect(savedTurns[0]?.userMessage).toBe('Write to bob@example.org');
});

test('a caller who leaves gets the tools under way finished, and no further round', async () => {
  const answer = provider.hold(['Wait.', { tool: 'write_file_content' }]);
  const caller = new AbortController();
  const gone = ask({}, { signal: caller.signal }).catch((error) => error.name);
  await expect.poll(() => provider.requests).toHaveLength(1);
  caller.abort();
  expect(await gone).toBe('AbortError');
  // Nothing tells when the server has noticed.
  await pause(300);
  answer();
  await expect.poll(() => savedTurns).toMatchObject([{ assistantMessage: 'Wait.' }]);
  expect(ran).toEqual(['write_file_content']);
  expect(provider.requests).toHaveLength(1);
});

test('a request without a body gets a stream all the same', async () => {
  const [error, ...rest] = await ask({}, { method: 'GET', body: null });
  expect(error).toMatchObject({ type: 'error', error: expect.stringContaining('at least one message') });
  expect(rest).toEqual([]);
});
