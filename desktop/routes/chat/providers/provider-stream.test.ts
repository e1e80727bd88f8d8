import { beforeEach, expect, test } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { disabledExecutionResult } from '../../../config/v1-execution-policy.js';
import { CHOSEN_MODELS, startChatServer } from '../chat-test-server.js';

const ran: string[] = [];
let callerLeft: Promise<void> | undefined;
const PNG = { type: 'image', source: { type: 'base64', media_type: 'image/png', data: 'iVBORw0KGgo=' } };

const chat = await startChatServer({
  'memory-search': (args) => {
    ran.push('memory-search');
    const appliedFilters = { scope: 'scoped', filters: { projectId: 'p1' }, mode: 'hybrid' };
    return { results: [args, args], appliedFilters };
  },
  write_file_content: async () => {
    ran.push('write_file_content');
    await callerLeft;
    return { success: true };
  },
  'fs-read': () => ({ result: 'Access denied: outside the project' }),
  read_file_content: () => ({ content: 'x'.repeat(3_000_000) }),
  // Of a server that the user has added.
  next_page: () => ({ page: ran.push('next_page') }),
  'read-notebook-page': () => ({ people: ['eve@example.org'] }),
  run_command: () => disabledExecutionResult('reservedTool'),
  broken: () => {
    throw new Error('The disk is gone');
  },
  'fetch-notebook-image': () =>
    Object.defineProperty({ sizeBytes: 8 }, '_imageForClaude', { value: PNG, enumerable: false }),
});
const { provider, settings, savedTurns, usageRecords } = chat;
const defaults = { ...settings, ...CHOSEN_MODELS };

beforeEach(() => {
  Object.assign(settings, defaults);
  callerLeft = undefined;
  provider.reset();
  for (const list of [ran, savedTurns, usageRecords]) list.length = 0;
});

const ROUTES = [
  ['/claude-chat/stream', 'anthropic', 'claude-sonnet-5', 'Anthropic'],
  ['/gpt-chat/stream', 'openai', 'gpt-6-astra', 'OpenAI'],
  ['/grok-chat/stream', 'xai', 'grok-3', 'xAI'],
  ['/gemini-chat/stream', 'google', 'gemini-3.8-flash', 'Google'],
] as const;

const user = (content: unknown) => ({ role: 'user', content });
// Gemini's first answer counts only with a tool call, unless the request is one that forces tools.
const ask = (path: string, body: JsonRecord = {}, init?: RequestInit) =>
  chat.stream(path, { messages: [user('What did we plan?')], toolMode: 'force', ...body }, init);
const typesOf = (events: JsonRecord[]) => events.map(({ type }) => type);
const sentText = (index = -1) => JSON.stringify(provider.requests.at(index)?.body);
const search = { tool: 'memory-search', arguments: { query: 'trip' } };

// Gemini is asked again.
test.each(ROUTES.slice(0, 3))('%s does not pass off silence as an answer', async (path) => {
  provider.reply([]);
  const silent = await ask(path);
  expect(silent.at(-1)).toEqual({ type: 'error', error: expect.stringContaining('without a text. Send') });
  expect(usageRecords).toHaveLength(1);

  // The same message would run the tool once more.
  provider.reply([search]);
  provider.reply([]);
  const [notice, done] = (await ask(path)).slice(-2);
  expect(notice).toMatchObject({ text: expect.stringContaining('said nothing about it'), notice: true });
  expect(done).toMatchObject({ type: 'done', result: { text: '' } });

  provider.reply(['Let me look.', search]);
  provider.reply([]);
  expect((await ask(path)).filter(({ notice }) => notice)).toEqual([]);
});

test.each(ROUTES)('%s answers, is accounted for and remembered', async (path, name, model) => {
  provider.reply('We planned a trip.', { usage: { input: 900, output: 7, cacheRead: 600 } });
  const events = await ask(path, { model: 'another', currentProjectId: 'p1', currentGraphId: 'g1' });

  const usage = { inputTokens: 900, outputTokens: 7, cacheReadTokens: 600, cacheCreationTokens: 0 };
  const variant = name === 'anthropic' && { contextVariant: 'standard' };
  const text = 'We planned a trip.';
  expect(events).toEqual([
    { type: 'start', provider: name, model },
    { type: 'usage', provider: name, model, ...usage, ...variant, timestamp: expect.any(String) },
    { type: 'assistantText', text },
    { type: 'done', result: { provider: name, model, text, latencyMs: expect.any(Number) } },
  ]);
  for (const told of ['Current date and time: ', 'Speak and act as yourself'])
    expect(sentText()).toContain(told);
  const feature = path.split('/')[1];
  expect(usageRecords).toMatchObject([
    { provider: name, model, usage, route: `/api${path}`, feature, projectId: 'p1' },
  ]);
  expect(savedTurns).toMatchObject([
    {
      userMessage: 'What did we plan?',
      assistantMessage: text,
      provider: name,
      model,
      projectId: 'p1',
      currentGraphId: 'g1',
    },
  ]);
});

test.each(ROUTES)('%s without a key says so and nothing else', async (path, _name, _model, maker) => {
  Object.assign(settings, { anthropicApiKey: '', openaiApiKey: '', googleApiKey: '', xaiApiKey: '' });
  expect(await ask(path)).toEqual([{ type: 'error', error: `${maker} API key required` }]);
  expect(savedTurns).toEqual([]);
});

test.each(ROUTES)('%s shows each tool as it runs, and tells the model of all together', async (path) => {
  provider.reply([
    'Let me look.',
    search,
    { tool: 'fs-read' },
    { tool: 'run_command' },
    { tool: 'broken' },
    { tool: 'fetch-notebook-image' },
    { tool: 'write_file_content' },
  ]);
  provider.reply('We planned a trip.');
  const events = await ask(path);

  expect(typesOf(events)).toEqual([
    'start',
    'usage',
    'assistantText',
    ...['tool-start', 'search-summary', 'tool-result'],
    ...Array.from({ length: 5 }, () => ['tool-start', 'tool-result']).flat(),
    'usage',
    'assistantText',
    'done',
  ]);
  const [started, summary, found] = events.slice(3);
  expect(started.tool).toEqual({ id: found.tool.id, name: 'memory-search', args: { query: 'trip' } });
  expect(summary).toEqual({
    type: 'search-summary',
    tool: 'memory-search',
    count: 2,
    scope: 'scoped',
    filters: { projectId: 'p1' },
    mode: 'hybrid',
  });
  const results = events.filter(({ type }) => type === 'tool-result');
  expect(results.slice(1).map(({ status, result }) => [status, result])).toEqual([
    ['error', { result: 'Access denied: outside the project' }],
    ['error', disabledExecutionResult('reservedTool')],
    ['error', { error: 'The disk is gone' }],
    ['success', { sizeBytes: 8 }],
    ['success', { success: true }],
  ]);
  for (const told of ['The disk is gone', 'iVBORw0KGgo=']) expect(sentText()).toContain(told);
  expect(savedTurns).toMatchObject([{ assistantMessage: 'We planned a trip.' }]);
});

// Gemini's route asks again for an empty answer.
test.each(ROUTES.slice(0, 3))('%s ends with what was said before an empty answer', async (path) => {
  provider.reply(['Let me look.', search]);
  provider.reply(['\n\n', search]);
  provider.reply(['\n']);
  const events = await ask(path);
  expect(ran).toHaveLength(2);
  expect(events.flatMap(({ type, text }) => (type === 'assistantText' ? [text] : []))).toEqual([
    'Let me look.',
  ]);
  expect(events.at(-1)).toMatchObject({ type: 'done', result: { text: 'Let me look.' } });
});

test.each(ROUTES)('%s without tools offers none and runs none', async (path) => {
  provider.reply(['Let me look.', search]);
  const events = await ask(path, { toolMode: 'none' });
  expect(typesOf(events)).toEqual(['start', 'usage', 'assistantText', 'done']);
  expect(sentText()).not.toContain('Does memory-search');
  expect(ran).toEqual([]);
});

test.each(ROUTES)('%s keeps what it has when the provider fails, and tells no key', async (path, name) => {
  provider.reply(['Let me look.', search]);
  provider.fail(401, `Incorrect API key provided: ${name}-secret.`);
  const events = await ask(path);
  const error = expect.stringMatching(/^(401 )?Incorrect API key provided: \[key\]\./);
  expect(events.findLast(({ type }) => type === 'error')).toEqual({ type: 'error', error });
  // Gemini's stream closes the answer all the same.
  const done = events.find(({ type }) => type === 'done');
  if (name === 'google') expect(done.result).toMatchObject({ text: 'Let me look.', error });
  else expect(done).toBeUndefined();
  expect(savedTurns).toMatchObject([{ assistantMessage: 'Let me look.' }]);
});

test.each(ROUTES)('%s says that the end of an answer is missing', async (path) => {
  provider.reply('We planned', { outOfTokens: true });
  expect((await ask(path)).at(-1).result).toMatchObject({ text: 'We planned', truncated: true });
});

test.each(ROUTES)('%s reports an answer that breaks off', async (path) => {
  provider.reply('We planned a trip to the sea.', { cutOff: true });
  const events = await ask(path);
  expect(events.slice(0, 2)).toMatchObject([
    { type: 'start' },
    { type: 'error', error: expect.stringMatching(/^Connection error. Check your network/) },
  ]);
  expect(savedTurns).toMatchObject([{ assistantMessage: '' }]);
});

test.each(ROUTES)('%s finishes for a caller who has left', async (path) => {
  provider.reply(['Wait.', { tool: 'write_file_content' }]);
  provider.reply('All is written.');
  const caller = new AbortController();
  const gone = ask(path, {}, { signal: caller.signal }).catch((error) => error.name);
  callerLeft = gone.then(() => {});
  await expect.poll(() => ran).toHaveLength(1);
  caller.abort();
  expect(await gone).toBe('AbortError');
  await expect.poll(() => savedTurns).toMatchObject([{ assistantMessage: 'All is written.' }]);
});

test.each(ROUTES)('%s masks personal data on request, and only then', async (path) => {
  const messages = [
    { role: 'system', content: 'Ask ada@example.org' },
    user([{ type: 'text', text: 'Write to bob@example.org' }, PNG]),
  ];
  await ask(path, { messages });
  expect(sentText()).toContain('Write to bob@example.org');
  settings.redactPII = true;
  await ask(path, { messages });
  expect(sentText()).not.toContain('@example.org');
  expect(sentText()).toContain('Write to [EMAIL 2]');
  expect(savedTurns.at(-1)?.userMessage).toEqual(messages[1]?.content);

  // Nor does it hear from a tool what it was not told, and what it writes into the user's files has the real address.
  provider.reply([{ tool: 'read-notebook-page' }]);
  provider.reply([{ tool: 'write_file_content', arguments: { content: 'For [EMAIL 2]' } }]);
  const events = await ask(path, { messages });
  expect(sentText()).toContain('people');
  expect(sentText()).not.toContain('@example.org');
  expect(JSON.stringify(events)).toContain('{"content":"For bob@example.org"}');
});

test.each(ROUTES)('%s goes on after a file that no model can hold', async (path) => {
  provider.reply([{ tool: 'read_file_content' }]);
  provider.reply('A long one.');
  const events = await ask(path);
  expect(events.find(({ type }) => type === 'tool-result').result.content).toHaveLength(3_000_000);
  expect(sentText().length).toBeLessThan(100_000);
  expect(events.at(-1).result.text).toBe('A long one.');
});

test.each(ROUTES)('%s writes nothing twice, and a model that goes in circles has to answer', async (path) => {
  const write = { tool: 'write_file_content', arguments: { path: 'a.md' } };
  for (let reply = 0; reply < 3; reply++) provider.reply([write]);
  provider.reply(['There it is.', write]);
  const events = await ask(path);
  const [first, ...repeated] = events.filter(({ type }) => type === 'tool-result');
  expect([first.status, ran]).toEqual(['success', ['write_file_content']]);
  const result = { blocked: true, action: 'block', matchedToolId: first.tool.id, reason: expect.any(String) };
  expect(repeated).toMatchObject([
    { status: 'blocked', result },
    { status: 'blocked', result },
  ]);
  expect(sentText()).toMatch(/"none"|"NONE"/);
  expect(sentText()).toContain('Tool access is paused for this reply');
  expect(events.at(-1).result.text).toBe('There it is.');

  // Each click on "Next" shows another page.
  for (let reply = 0; reply < 5; reply++) provider.reply([{ tool: 'next_page' }]);
  provider.reply('The last page.');
  expect((await ask(path)).at(-1).result.text).toBe('The last page.');
  expect(ran).toHaveLength(6);
});

test.each([
  ['/claude-chat/stream', 6, 6],
  ['/gpt-chat/stream', 13, 12],
  ['/grok-chat/stream', 13, 12],
  ['/gemini-chat/stream', 25, 25],
])('%s ends a turn in which the model only calls tools, and says so', async (path, modelCalls, toolCalls) => {
  for (let step = 1; step <= 30; step++) {
    provider.reply([`Step ${step}`, { tool: 'memory-search', arguments: { query: `Day ${step}` } }]);
  }
  const events = await ask(path);
  expect(provider.requests).toHaveLength(modelCalls);
  expect(ran).toHaveLength(toolCalls);
  expect(events.at(-2)).toMatchObject({ notice: true, text: expect.stringContaining('Ask it to go on') });
  expect(events.at(-1).result.text).toBe(`Step ${modelCalls}`);
});
