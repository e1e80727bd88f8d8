/*
 * Holds the four direct chat routes to the same behaviour, and records in tables where they
 * differ. Each test queues replies at a fake provider, posts to a route, and checks the reply, the
 * request that was sent, the tools that ran, and what was saved or booked. The tools here note
 * their runs in `ran`, so a test can tell a call that ran from one that was merely reported.
 * Settings, provider and lists are shared by the tests and reset before each.
 */
import { beforeEach, expect, test } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { readOutputLimit } from '../../../testing/fake-provider/request-reading.js';
import { CHOSEN_MODELS, startChatServer } from '../chat-test-server.js';

const ran: string[] = [];
/** Who wrote the message, as the last tool was told; nobody is named for the user. */
let author: unknown;
const PNG = { type: 'image', source: { type: 'base64', media_type: 'image/png', data: 'iVBORw0KGgo=' } };

const chat = await startChatServer({
  'memory-search': (args, context) => {
    ran.push('memory-search');
    author = context?.author;
    // The arguments are echoed, so a result shows what the tool was called with: a query of `trip`
    // gives `{ results: [], query: 'trip' }`.
    return { results: [], ...args };
  },
  write_file_content: () => {
    ran.push('write_file_content');
    return { success: true };
  },
  'fs-read': () => ({ error: 'No such file' }),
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
  provider.reset();
  // Emptied in place, because the test server goes on writing to the very same `savedTurns` and
  // `usageRecords`.
  for (const list of [ran, savedTurns, usageRecords]) list.length = 0;
});

const ROUTES = [
  ['/claude-chat', 'anthropic', 'claude-opus-4-8', 'Claude'],
  ['/gpt-chat', 'openai', 'gpt-5.5', 'GPT'],
  ['/gemini-chat', 'google', 'gemini-2.5-pro', 'Gemini'],
  ['/grok-chat', 'xai', 'grok-4.3', 'Grok'],
] as const;

const user = (content: unknown) => ({ role: 'user', content });
/**
 * Expects success, so tests of refused or failed requests call `chat.post` themselves.
 */
async function ask(path: string, body: JsonRecord = {}) {
  const { status, body: reply } = await chat.post(path, {
    messages: [user('What did we plan?')],
    ...body,
  });
  expect(reply).not.toHaveProperty('error');
  expect(status).toBe(200);
  return reply;
}
// biome-ignore lint/suspicious/noExplicitAny: each test knows the reply and says what it expects
const contentsOf = ({ processedTurns }: any) => processedTurns.map((turn: JsonRecord) => turn.content);
/**
 * This is JSON, so a line break in a prompt shows up as a backslash and an `n`. Patterns built
 * from template strings therefore need four backslashes for it.
 */
const sentText = (index = -1) => JSON.stringify(provider.requests.at(index)?.body);
const search = { tool: 'memory-search', arguments: { query: 'trip' } };
const write = { tool: 'write_file_content', arguments: { path: 'a.md' } };

test.each(ROUTES)('%s answers, is accounted for and remembered', async (path, name, model, who) => {
  provider.reply('We planned a trip.', { usage: { input: 900, output: 7, cacheRead: 600 } });
  const reply = await ask(path, {
    model,
    messages: [{ role: 'system', content: 'Rhyme.' }, user('Write to bob@example.org')],
    currentProjectId: 'p1',
    currentGraphId: 'g1',
    feature: ' roundtable-fanout ',
  });

  expect(reply).toEqual({
    processedTurns: [{ type: 'assistantText', content: 'We planned a trip.', timestamp: expect.any(String) }],
    selectedMemoryIds: [],
    context: {
      totalContextBlocks: 1,
      usedAdvancedFeatures: false,
      usedDeepContext: false,
      directModel: model,
      model,
      provider: name,
    },
  });
  expect(provider.requests.map((request) => request.model)).toEqual([model]);
  expect(sentText()).toMatch(new RegExp(`You are ${who} \\(${model}\\), built by .*\\\\n\\\\nRhyme\\.`));
  // The 600 cached tokens are part of the 900 and are not taken off them. The feature arrives
  // without the blanks around it.
  const usage = { inputTokens: 900, outputTokens: 7, cacheReadTokens: 600, cacheCreationTokens: 0 };
  const route = `/api${path}`;
  expect(usageRecords).toMatchObject([
    { provider: name, model, usage, route, feature: 'roundtable-fanout', projectId: 'p1' },
  ]);
  // Only the user's last message is remembered; the system message beside it is not.
  expect(savedTurns).toEqual([
    {
      userMessage: 'Write to bob@example.org',
      assistantMessage: 'We planned a trip.',
      provider: name,
      model,
      projectId: 'p1',
      currentGraphId: 'g1',
      actor: undefined,
    },
  ]);
});

test.each(ROUTES)('%s says what is missing, and asks nobody', async (path) => {
  expect(await chat.post(path)).toEqual({ status: 400, body: { error: 'messages array required' } });
  Object.assign(settings, { anthropicApiKey: '', openaiApiKey: '', googleApiKey: '', xaiApiKey: '' });
  // The route looks at `messages` before it looks for the key, so this request needs an array to
  // get that far. An empty one will do.
  expect(await chat.post(path, { messages: [] })).toEqual({
    status: 400,
    body: { error: expect.stringMatching(/ API key required for .* Please configure it in Settings\.$/) },
  });
  expect(provider.requests).toEqual([]);
});

test.each(ROUTES)('%s reports a failure of its provider without the key', async (path, name, _model, who) => {
  // The fake provider puts the key into its own message, which must reach the caller with `[key]`
  // in its place. The provider's 401 becomes a 500.
  provider.fail(401, `Incorrect API key provided: ${name}-secret.`);
  const { status, body } = await chat.post(path, { messages: [user('Hi')] });
  expect(status).toBe(500);
  expect(body.error).toMatch(new RegExp(`^${who} API error: .*Incorrect API key provided: \\[key\\]`));
  expect(savedTurns).toEqual([]);
});

test.each(ROUTES)('%s runs tools, also failing ones, and answers from what they gave', async (path) => {
  const wanted = [search, { tool: 'fs-read' }, { tool: 'broken' }];
  // Gemini's route runs one tool in each round, Claude's has only one round. The line breaks are no answers.
  if (path === '/claude-chat') provider.reply(['\n\n', ...wanted]);
  else for (const call of wanted) provider.reply(['\n\n', call]);
  provider.reply('We planned a trip.');
  const { processedTurns, context } = await ask(path);

  // The routes name the fields of a call differently, so both spellings are read into one form.
  // The last turn is the answer and is left out.
  const calls = processedTurns
    .slice(0, -1)
    .map((turn: JsonRecord) => [
      turn.name ?? turn.toolName,
      turn.arguments ?? turn.toolArgs,
      turn.result ?? turn.toolResult,
      turn.status,
    ]);
  expect(calls).toEqual([
    ['memory-search', { query: 'trip' }, { results: [], query: 'trip' }, 'success'],
    ['fs-read', {}, { error: 'No such file' }, 'error'],
    ['broken', {}, { error: 'The disk is gone' }, 'error'],
  ]);
  expect(processedTurns.at(-1).content).toBe('We planned a trip.');
  // Three calls and one answer make 4 turns. A turn for the line breaks would make more.
  expect(context).toMatchObject({ totalContextBlocks: 4, usedAdvancedFeatures: true });
  expect(sentText()).toContain('The disk is gone');
  // Every request to the provider is booked for itself: two on Claude's route here, and four on
  // the others.
  expect(usageRecords).toHaveLength(provider.requests.length);
  expect(savedTurns).toMatchObject([{ assistantMessage: 'We planned a trip.' }]);
});

test.each(ROUTES)('%s lets a model that may not write call no writing tool', async (path) => {
  // The model asks for the tool although it was never offered. Leaving it out of the list is thus
  // not enough; running it has to be refused too.
  provider.reply([write]);
  provider.reply('Sorry.');
  const { processedTurns } = await ask(path, { canWrite: false });
  expect(sentText(0)).toContain('"memory-search"');
  expect(sentText(0)).not.toContain('"write_file_content"');
  expect(processedTurns[0].status).toBe('error');
  expect(ran).toEqual([]);

  provider.reply([write]);
  // Writing is forbidden only by `canWrite: false`, so a request that does not mention it may
  // write.
  await ask(path);
  expect(ran).toEqual(['write_file_content']);
});

test.each(ROUTES)('%s writes nothing twice', async (path) => {
  // The same write comes twice in one answer under different ids, and once more in the next. The
  // id therefore cannot be what tells a repeat.
  provider.reply([
    { ...write, id: 'a' },
    { ...write, id: 'b' },
  ]);
  provider.reply([write]);
  provider.reply('There it is.');
  const { processedTurns } = await ask(path);
  expect(processedTurns).toContainEqual(expect.objectContaining({ status: 'blocked' }));
  expect(ran).toEqual(['write_file_content']);
});

test('tools know whether the user has spoken, or others at a round table', async () => {
  const line = '[This message was authored by Lumora as orchestrator, not by Ada.]';
  // The author is read from the opening line of the message. Without such a line,
  // `noMemoryCapture` alone makes it an unknown AI, and otherwise nobody is named.
  for (const [request, expected] of [
    [{}, undefined],
    [{ messages: [user(`${line}\n\nApprove it.`)] }, 'lumora-orchestrator'],
    [{ noMemoryCapture: true }, 'unknown-ai'],
  ] as const) {
    provider.reply([search]);
    await ask('/claude-chat', request);
    expect(author).toBe(expected);
  }
});

test.each(ROUTES)('%s without tools offers none and runs none', async (path) => {
  // The model calls a tool that it was not offered. The call must vanish without a turn, while the
  // words beside it stay.
  provider.reply(['Let me look.', search]);
  expect(contentsOf(await ask(path, { toolMode: 'none' }))).toEqual(['Let me look.']);
  expect(sentText()).not.toContain('"memory-search"');
  expect(ran).toEqual([]);
});

const NO_TEXT = '(tool request suppressed in Roundtable; no text returned)';
test.each([
  ['/claude-chat', [NO_TEXT]],
  ['/gpt-chat', ['', NO_TEXT]],
  ['/gemini-chat', ['']],
  ['/grok-chat', ['', NO_TEXT]],
])('%s marks an answer without words, and the mark is not remembered', async (path, texts) => {
  provider.reply([search]);
  expect(contentsOf(await ask(path, { toolMode: 'none' }))).toEqual(texts);
  // The notice is filtered out before the turns are joined, so what is saved is empty although the
  // caller sees the notice.
  expect(savedTurns).toMatchObject([{ assistantMessage: '' }]);
});

test.each(ROUTES)('%s says why an answer is missing, or its end', async (path) => {
  provider.reply('We planned', { outOfTokens: true });
  expect(await ask(path)).toMatchObject({ processedTurns: [{ content: 'We planned' }], truncated: true });
  // A blocked prompt is a failure of Gemini's route.
  if (path === '/gemini-chat') return;
  provider.refuse();
  const { notice, processedTurns } = await ask(path);
  expect(notice).toMatch(/declined|cannot help/);
  // The reason travels in its own field. As a turn it would pass for the model's words and be
  // remembered.
  expect(JSON.stringify(processedTurns)).not.toContain(notice);
});

const LIMIT = '(Reached maximum of 10 tool calls per roundtable turn)';
// A worker role doubles the limit of `prefer` from 10 to 20. Without `prefer` the shared code sets
// no limit, so the 25 comes from Gemini's route itself.
test.each([
  [
    '/claude-chat',
    'prefer',
    undefined,
    10,
    '(10 tool(s) executed successfully (max tool calls reached: 10))',
  ],
  ['/gpt-chat', 'prefer', undefined, 10, LIMIT],
  ['/gpt-chat', 'prefer', 'executor', 20, LIMIT.replace('10', '20')],
  ['/gemini-chat', 'prefer', undefined, 10, LIMIT],
  ['/gemini-chat', undefined, undefined, 25, LIMIT.replace('10', '25')],
])('%s stops a model that only calls tools (%s, %s)', async (path, toolMode, modelRole, limit, closing) => {
  const isOneByOne = path === '/gemini-chat';
  for (let reply = 0; reply < (isOneByOne ? 30 : 1); reply++) {
    // Gemini gets 30 replies with one call each, the others one reply with 30 calls, both more
    // than any limit here. Each call has its own query and id, so none looks like a repeat.
    const calls = Array.from({ length: isOneByOne ? 1 : 30 }, (_, index) => `${reply}-${index}`);
    provider.reply(calls.map((id) => ({ tool: 'memory-search', arguments: { query: id }, id })));
  }
  // Claude's route asks once more after the tools. Here even that answer is only a call, so the
  // closing text has to come from the route.
  if (path === '/claude-chat') provider.reply([search]);
  const { processedTurns } = await ask(path, { toolMode, modelRole });
  expect(ran).toHaveLength(limit);
  expect(processedTurns.at(-1).content).toBe(closing);
});

test.each([
  ['/claude-chat', [16_384, 1024, 5000, 64_000]],
  ['/grok-chat', [8000, 1024, 5000, 32_768]],
  // These think unasked, within the same limit.
  ['/gpt-chat', [32_000, 16_000, 20_000, 64_000]],
  ['/gemini-chat', [64_000, 16_000, 20_000, 64_000]],
])('%s keeps the wanted length within limits', async (path, [fallback, ...limits]) => {
  const sent = [];
  // On Claude's route a missing value and the string `'9000'` both give the fallback of 16_384,
  // 500 is raised to 1024, 5000.9 is cut to 5000, and 90_000 is lowered to 64_000.
  for (const maxTokens of [undefined, '9000', 500, 5000.9, 90_000]) {
    await ask(path, { toolMode: 'none', genOptions: { maxTokens } });
    sent.push(readOutputLimit(provider.requests.at(-1)!.body));
  }
  expect(sent).toEqual([fallback, fallback, ...limits]);
});

test.each(['/gpt-chat', '/grok-chat', '/gemini-chat'])(
  '%s: long thoughts cost no word of a long answer',
  async (path) => {
    Object.assign(settings, { openaiModel: 'gpt-5.6-luna', xaiModel: 'grok-4.6' });
    // 14 characters repeated 2000 times make 28_000, which have to fit beside 20_000 tokens of
    // thoughts. With too low a limit the answer would come back cut and marked as truncated.
    const story = 'We sailed on. '.repeat(2000);
    const thoughts = { thoughtTokens: 20_000 };
    provider.reply(story, thoughts);
    const { processedTurns, truncated } = await ask(path);
    expect([processedTurns.at(-1).content, truncated]).toEqual([story, undefined]);
    provider.reply(story, thoughts);
    const events = await chat.stream(`${path}/stream`, { messages: [user('Go on')], toolMode: 'none' });
    expect(JSON.stringify(events)).toContain(story);
  },
);

test.each([
  ['/claude-chat', '(1 tool(s) executed successfully)', undefined],
  ['/gpt-chat', 'memory-search args={"query":"trip"} status=success', 'Let me look.'],
  [
    '/gemini-chat',
    '(1 tool(s) executed successfully)',
    '(1 tool(s) executed successfully, but follow-up response was invalid)',
  ],
  ['/grok-chat', 'memory-search args={"query":"trip"} status=success', 'Let me look.'],
])(
  '%s keeps what the tools did when the model has nothing to say of it',
  async (path, closing, afterFailure) => {
    provider.reply([search]);
    provider.reply([]);
    // The follow-up answer is empty, so the route closes the turn with its own account of the
    // tools.
    expect(contentsOf(await ask(path)).at(-1)).toBe(closing);

    provider.reply(['Let me look.', search]);
    provider.fail(500);
    const { processedTurns } = await ask(path);
    expect(processedTurns).toContainEqual(expect.objectContaining({ status: 'success' }));
    // `ask` still expects a 200 here: the follow-up fails, but the tool has already run, and its
    // result must not be lost. `undefined` stands for a last turn without `content`.
    expect(processedTurns.at(-1).content).toBe(afterFailure);
  },
);

test.each(ROUTES)('%s masks personal data on request', async (path) => {
  settings.redactPII = true;
  // The third message, whose content is a plain object, goes to Gemini's route only.
  const messages = [
    { role: 'system', content: 'Ask ada@example.org' },
    user([{ type: 'text', text: 'Write to bob@example.org' }, PNG]),
    user({ note: 'cy@example.org' }),
  ].slice(0, path === '/gemini-chat' ? 3 : 2);
  await ask(path, { messages });
  expect(sentText()).not.toContain('@example.org');
  expect(sentText()).toMatch(/Write to \[EMAIL \d]/);
  // Masking must leave the picture's data alone, as a change within it would spoil the picture.
  expect(sentText()).toContain('iVBORw0KGgo=');
});

test.each(ROUTES)('%s shows the model a picture from the notebook, and nobody its data', async (path) => {
  // Where an answer holds several calls, the picture must not come between their results.
  provider.reply([{ tool: 'fetch-notebook-image' }, search].slice(0, path === '/gemini-chat' ? 1 : 2));
  provider.reply('A sign.');
  const reply = await ask(path);
  // The picture hangs on the result as a property that is not enumerable, so `JSON.stringify`
  // passes over it and the caller sees only the size. The route has to hand it to the model
  // separately.
  expect(JSON.stringify(reply)).toContain('{"sizeBytes":8}');
  expect(JSON.stringify(reply)).not.toContain('iVBORw0KGgo=');
  expect(sentText()).toContain('iVBORw0KGgo=');
  expect(contentsOf(reply).at(-1)).toBe('A sign.');
});
