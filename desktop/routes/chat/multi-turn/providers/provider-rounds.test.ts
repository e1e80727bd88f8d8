/*
 * Posts chat requests to a test server with faked providers, and checks the replies along with
 * what was sent, booked and saved. A test queues replies on provider, calls ask, and reads the
 * outgoing body through sent. The local model and the clock are replaced too: one answers from
 * local, the other notes its delays in waits. All this state is shared by the tests, so beforeEach
 * resets it.
 */
import { beforeEach, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { readOutputLimit } from '#desktop/testing/fake-provider/request-reading.js';
import type { LocalInference } from '#desktop/utils/models/local-models/local-inference-types.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { startChatServer } from '../../chat-test-server.js';
import type { GenerateWithLocalModel } from '../../local-services.js';

const PNG = { type: 'image', source: { type: 'base64', media_type: 'image/png', data: 'iVBORw0KGgo=' } };
const SCHEMA = {
  type: 'object',
  properties: { bio: { type: 'string' } },
  required: ['bio'],
  additionalProperties: false,
};

const waits: number[] = [];
const clock = createTestClock();
const local: {
  text: string | null;
  isTruncated: boolean;
  requests: Parameters<GenerateWithLocalModel>[0][];
} = { text: null, isTruncated: false, requests: [] };

const chat = await startChatServer(
  { 'memory-search': (args) => ({ found: args }), 'notes.find': () => ({}) },
  {
    clock: {
      ...clock,
      // The delay is noted and the task runs on a later pass of the event loop, so a test of 15
      // seconds of back-off takes no real time.
      after(delayMs, task) {
        waits.push(delayMs);
        setImmediate(task);
        return () => {};
      },
    },
    generateWithLocalModel: async (request) => {
      local.requests.push(request);
      // A null text plays a model that gave no output, which askLocalModel turns into a failure.
      return local.text === null ? null : { text: local.text, isTruncated: local.isTruncated };
    },
    localInference: {
      getStatus: async () => ({ initialized: true, loaded: true, gpu: false, modelName: 'loaded.gguf' }),
    } as LocalInference,
  },
);
const { provider, settings, savedTurns, usageRecords } = chat;
/**
 * Copied before any test changes a setting, so that beforeEach can write the values back.
 */
const defaults = { ...settings };

beforeEach(() => {
  Object.assign(settings, defaults, { preferredModel: 'claude-sonnet-5' });
  provider.reset();
  Object.assign(local, { text: null, isTruncated: false });
  // The lists are emptied in place, because the stubs and the server go on filling the same
  // arrays.
  for (const list of [waits, local.requests, savedTurns, usageRecords]) list.length = 0;
});

const user = (content: unknown) => ({ role: 'user', content });
async function ask(body: JsonRecord = {}) {
  // The body is spread last, so a test can replace the default message. A failed answer still has
  // status 200 and shows only in the fields of the reply.
  const { status, body: reply } = await chat.post('/chat', { messages: [user('Who am I?')], ...body });
  expect(status).toBe(200);
  return reply;
}
/**
 * Gives the body of the latest request unless an index is passed.
 */
const sent = (index = -1) => provider.requests.at(index)?.body;

/**
 * Each row holds the model, the provider expected in the reply and the bookings, and the output
 * limit that the request must carry.
 */
const MODELS = [
  ['claude-sonnet-5', 'anthropic', 16_384],
  ['gpt-4o', 'openai', 16_384],
  // The others think unasked, within the same limit.
  ['gpt-5.5', 'openai', 64_000],
  ['gpt-6-astra', 'openai', 64_000],
  ['gemini-2.5-flash', 'google', 64_000],
  ['grok-4.5', 'xai', 64_000],
] as const;

test.each(MODELS)('%s works with tools, and each call is booked', async (model, name, limit) => {
  provider.reply(['Let me look.', { tool: 'memory-search', arguments: { query: 'name' } }]);
  provider.reply('You are Ada.', { usage: { input: 900, output: 7, cacheRead: 600 } });
  const reply = await ask({ model, feature: 'bio-generate', currentProjectId: 'p1' });
  // The record holds one tool call and one text, hence 2 context blocks and usedAdvancedFeatures.
  // The words spoken beside the tool call appear in no turn.
  expect(reply).toEqual({
    processedTurns: [
      {
        type: 'toolCall',
        name: 'memory-search',
        arguments: { query: 'name' },
        result: { found: { query: 'name' } },
        status: 'success',
      },
      { type: 'assistantText', content: 'You are Ada.' },
    ],
    selectedMemoryIds: [],
    fullText: 'You are Ada.',
    modelUsed: model,
    context: {
      totalContextBlocks: 2,
      usedAdvancedFeatures: true,
      usedDeepContext: false,
      model,
      provider: name,
    },
  });
  // There are two records because each of the two rounds is a provider call of its own.
  expect(usageRecords).toMatchObject([
    { provider: name, model },
    {
      route: '/api/chat',
      feature: 'bio-generate',
      projectId: 'p1',
      usage: { inputTokens: 900, outputTokens: 7, cacheReadTokens: 600 },
    },
  ]);
  expect(readOutputLimit(sent()!)).toBe(limit);
  // The text that came with the tool call is not repeated to the model in the second round.
  expect(JSON.stringify(sent())).not.toContain('Let me look.');
  // Only Gemini is offered the tool with a dot in its name; the requests to the others leave it
  // out.
  expect(JSON.stringify(sent()).includes('"name":"notes.find"')).toBe(name === 'google');
});

const JSON_TOOL = expect.objectContaining({ name: 'respond_with_json', input_schema: SCHEMA });
/**
 * Without a schema from the caller, the tool accepts any object.
 */
const OPEN_TOOL = expect.objectContaining({
  name: 'respond_with_json',
  input_schema: { type: 'object', additionalProperties: true },
});
const FORCED = { type: 'tool', name: 'respond_with_json' };
const STRICT = { type: 'json_schema', json_schema: { name: 'response', strict: true, schema: SCHEMA } };

// The second column is the form that the request must take. The row of claude-fable-5-1 has no
// tool_choice, as that model cannot be forced to use a tool, and gpt-6-astra gets response_format
// because JSON rounds go through Chat Completions.
test.each([
  ['claude-sonnet-5', { tools: [JSON_TOOL], tool_choice: FORCED, thinking: { type: 'disabled' } }, SCHEMA],
  ['claude-sonnet-5', { tools: [OPEN_TOOL], tool_choice: FORCED }, undefined],
  ['claude-fable-5-1', { tools: [JSON_TOOL] }, SCHEMA],
  ['gpt-4o', { response_format: STRICT }, SCHEMA],
  ['gpt-6-astra', { response_format: STRICT }, SCHEMA],
  ['gpt-4o', { response_format: { type: 'json_object' } }, undefined],
  ['grok-4.5', { response_format: STRICT }, SCHEMA],
  [
    'gemini-2.5-flash',
    {
      generationConfig: {
        responseMimeType: 'application/json',
        responseSchema: {
          type: 'OBJECT',
          properties: { bio: { type: 'STRING' } },
          required: ['bio'],
        },
      },
    },
    SCHEMA,
  ],
  ['gemini-2.5-flash', { generationConfig: { responseMimeType: 'application/json' } }, undefined],
])('%s answers with JSON: %j', async (model, form, responseSchema) => {
  // No reply is queued in this test, so the fake provider makes up its own JSON, which for this
  // schema is a bio of 'Example'.
  const answer = responseSchema ? { bio: 'Example' } : expect.any(Object);
  const messages = [{ role: 'system', content: 'Write json.' }, user('Ada')];
  const reply = await ask({ model, messages, jsonMode: true, responseSchema });
  expect(JSON.parse(reply.fullText)).toEqual(answer);
  expect(reply.processedTurns).toEqual([{ type: 'assistantText', content: reply.fullText }]);

  const body = sent()!;
  expect(body).toMatchObject(form);
  // toMatchObject overlooks extra fields, so each of these is checked both ways: a field that the
  // expected form lacks must be missing from the body as well.
  for (const field of ['tools', 'tool_choice', 'functions', 'response_format']) {
    expect(field in body).toBe(field in form);
  }
  expect(JSON.stringify(body)).toContain('Write json.');
  // A caller who wants JSON and brings a system text replaces the program's own prompt, see
  // composePrompt.
  expect(JSON.stringify(body)).not.toContain('You are Lumora');
});

test('a Claude that answers a call for JSON in text is taken at its word', async () => {
  provider.reply('{"bio":"Ada"}');
  expect((await ask({ jsonMode: true, responseSchema: SCHEMA })).fullText).toBe('{"bio":"Ada"}');
});

test('JSON of which Claude could not write the end is no answer', async () => {
  provider.reply([{ tool: 'respond_with_json', arguments: { bio: 'Ada was' } }], { outOfTokens: true });
  // The cut-off marks the answer as truncated, for which runProviderRound throws in a JSON round,
  // so fullText keeps its empty start value.
  expect(await ask({ jsonMode: true })).toMatchObject({ failed: true, fullText: '' });
});

test.each([
  ['a text', {}, undefined],
  ['JSON', { jsonMode: true, responseSchema: SCHEMA }, SCHEMA],
])('a local model writes %s, and no provider hears of it', async (_case, body, schema) => {
  // With every provider key emptied, only the local model can have written the answer.
  Object.assign(settings, { anthropicApiKey: '', openaiApiKey: '', googleApiKey: '', xaiApiKey: '' });
  local.text = 'You are Ada.';
  const messages = [
    { role: 'system', content: 'Be brief.' },
    user('Hi'),
    user([{ type: 'text', text: 'Who ' }, PNG, { type: 'text', text: 'am I?' }]),
  ];
  const reply = await ask({ model: 'local:tiny.gguf', messages, feature: 'bio-generate', ...body });
  expect(reply).toMatchObject({
    fullText: 'You are Ada.',
    context: { model: 'local:tiny.gguf', provider: 'local' },
  });
  // The two messages are joined by a blank line. Within the second, 'Who ' and 'am I?' join
  // without a separator, and the picture between them is dropped.
  expect(local.requests).toMatchObject([
    {
      filename: 'tiny.gguf',
      systemPrompt: expect.stringMatching(/Be brief\.$/),
      userMessage: 'Hi\n\nWho am I?',
      maxTokens: 4096,
      feature: 'bio-generate',
    },
  ]);
  expect(local.requests[0]?.schema).toEqual(schema);
  // Local rounds carry no tools, so the prompt must not speak of any.
  expect(local.requests[0]?.systemPrompt).not.toContain('memory-search');
  expect(provider.requests).toEqual([]);
});

test.each(MODELS)('a refusal of %s is a failure that the user can read', async (model) => {
  provider.refuse();
  const { processedTurns, failed, error } = await ask({ model, jsonMode: true, responseSchema: SCHEMA });
  // The user reads the reason itself, without the usual hint to check the API keys in the
  // settings.
  expect({ processedTurns, failed }).toEqual({
    processedTurns: [{ type: 'assistantText', content: error }],
    failed: true,
  });
  expect(error).toMatch(/declined|cannot help/);
  // A failed turn is not saved.
  expect(savedTurns).toEqual([]);
});

test.each(MODELS)('%s says that the end of an answer is missing, and gives no half JSON', async (model) => {
  provider.reply('You are', { outOfTokens: true });
  // Plain text is still useful when cut short, so it is kept and flagged; the JSON below is thrown
  // away.
  expect(await ask({ model })).toMatchObject({ fullText: 'You are', truncated: true });
  provider.reply('{"bio":"You', { outOfTokens: true });
  expect(await ask({ model, jsonMode: true })).toMatchObject({ fullText: '', failed: true });
});

test('where the settings name no local model, the one that is loaded writes', async () => {
  local.text = 'You are Ada.';
  // The wildcard makes findFilename ask getStatus, whose stub names loaded.gguf.
  expect(await ask({ model: 'local:*' })).toMatchObject({ fullText: 'You are Ada.' });
  expect(local.requests).toMatchObject([{ filename: 'loaded.gguf' }]);
});

test('an answer that a local model broke off says so, and half a JSON text is none', async () => {
  Object.assign(local, { text: '{"bio":"Ada', isTruncated: true });
  const model = 'local:tiny.gguf';
  expect(await ask({ model })).toMatchObject({ fullText: '{"bio":"Ada', truncated: true });
  // This is the message that runProviderRound throws, so the rule holds for local models just as
  // for providers.
  const failure = { failed: true, error: 'The answer was too long and broke off' };
  expect(await ask({ model, jsonMode: true })).toMatchObject(failure);
});

test('a silent local model is a failure that the user can read', async () => {
  const text =
    'The local model "tiny.gguf" produced no output — make sure it\'s downloaded under Tools > Local Models.';
  expect(await ask({ model: 'local:tiny.gguf' })).toMatchObject({
    processedTurns: [{ type: 'assistantText', content: text }],
    fullText: '',
    failed: true,
    error: text,
  });
  expect(savedTurns).toEqual([]);
});

test('without its own key, another model answers for Claude under its own name', async () => {
  // The request names no model, so the preferred claude-sonnet-5 is asked for. Its key is missing
  // and the round goes to OpenAI, whose model must then be named in the reply, the request, the
  // booking and the saved turn alike.
  settings.anthropicApiKey = '';
  provider.reply('You are Ada.');
  const reply = await ask();
  expect(reply).toMatchObject({
    modelUsed: 'gpt-5.6-luna',
    context: { model: 'gpt-5.6-luna', provider: 'openai' },
  });
  expect(sent()).toMatchObject({ model: 'gpt-5.6-luna' });
  expect(usageRecords).toMatchObject([{ provider: 'openai', model: 'gpt-5.6-luna' }]);
  expect(savedTurns).toMatchObject([{ provider: 'openai', model: 'gpt-5.6-luna' }]);
});

const NOTICE = expect.stringContaining('please configure your API keys in the Settings tab');

// Grok answers with its own key. For Claude an xAI key counts for nothing in isSetUpFor, so the
// user gets the notice on setting up keys. For Gemini the Anthropic key passes that check, but
// findProvider accepts only the model's own key or OpenAI's, so the round itself fails.
test.each([
  ['grok-4.5', 'xaiApiKey', undefined],
  ['claude-sonnet-5', 'xaiApiKey', NOTICE],
  ['gemini-2.5-flash', 'anthropicApiKey', expect.stringContaining('I encountered an error: No API key')],
])('%s with no other key than %s', async (model, key, notice) => {
  const keys = { anthropicApiKey: '', openaiApiKey: '', googleApiKey: '', xaiApiKey: '' };
  Object.assign(settings, keys, { [key]: 'only-secret' });
  const reply = await ask({ model });
  expect(provider.requests).toHaveLength(notice ? 0 : 1);
  // Without a notice this expects undefined, since a successful reply has no failed field.
  expect(reply.failed).toBe(notice && true);
  if (!notice) return;
  expect(reply.error).toBe(`No API key configured for model: ${model}`);
  expect(reply.processedTurns).toEqual([{ type: 'assistantText', content: notice }]);
  expect(reply.context).toMatchObject({ totalContextBlocks: 1, usedAdvancedFeatures: false });
  expect(savedTurns).toEqual([]);
});

test.each([
  ['claude-sonnet-5', 529],
  ['gpt-4o', 429],
  ['gemini-2.5-flash', 429],
])('a rate limit of %s is waited out four times', async (model, status) => {
  // Four failures are followed by an answer, so the fifth attempt succeeds after delays that
  // double from 1000 to 8000 ms.
  for (let call = 1; call <= 4; call++) provider.fail(status);
  provider.reply('You are Ada.');
  expect((await ask({ model })).fullText).toBe('You are Ada.');
  expect(waits).toEqual([1000, 2000, 4000, 8000]);
  // Attempts that failed are not booked.
  expect(usageRecords).toHaveLength(1);

  for (let call = 1; call <= 5; call++) provider.fail(status);
  expect(await ask({ model })).toMatchObject({ failed: true });
  // The fifth failure in a row is final: four more waits on top of the first four make 8.
  expect(waits).toHaveLength(8);
});

test('the large context is asked for and booked, and the chosen model keeps its name', async () => {
  expect((await ask({ model: 'claude-opus-4-8-1m' })).modelUsed).toBe('claude-opus-4-8-1m');
  // The ending -1m is not sent as part of the model name. It becomes a beta header here and the
  // contextVariant in the booking, while the reply keeps the name that was chosen.
  expect(provider.requests[0]).toMatchObject({
    model: 'claude-opus-4-8',
    headers: { 'anthropic-beta': 'context-1m-2025-08-07' },
  });
  expect(usageRecords).toMatchObject([{ model: 'claude-opus-4-8', contextVariant: '1m' }]);
});

// One picture goes in, and each provider must get its own shape. For gpt-6-astra that is the form
// of the Responses API, where image_url is a plain string and not an object.
test.each([
  ['claude-sonnet-5', PNG],
  ['gpt-4o', { type: 'image_url', image_url: { url: 'data:image/png;base64,iVBORw0KGgo=' } }],
  ['gpt-6-astra', { type: 'input_image', image_url: 'data:image/png;base64,iVBORw0KGgo=' }],
  ['grok-4.5', { type: 'image_url', image_url: { url: 'data:image/png;base64,iVBORw0KGgo=' } }],
  ['gemini-2.5-flash', { inlineData: { mimeType: 'image/png', data: 'iVBORw0KGgo=' } }],
])('%s sees a picture', async (model, image) => {
  const reply = await ask({ model, messages: [user([{ type: 'text', text: 'Describe it' }, PNG])] });
  expect(reply.failed).toBeUndefined();
  // Both sides are compared as JSON text, so the order of the keys in the expected shapes matters.
  expect(JSON.stringify(sent())).toContain(JSON.stringify(image));
});

test.each([
  ['claude-sonnet-5', false],
  ['gpt-4o', false],
  ['claude-sonnet-5', true],
  ['gemini-2.5-flash', true],
])('%s with redaction %s: whether it reads e-mail addresses', async (model, redactPII) => {
  settings.redactPII = redactPII;
  await ask({
    model,
    messages: [{ role: 'system', content: 'Ask ada@example.org' }, user('Write to bob@example.org')],
  });
  // A search without a match gives null. Otherwise the system address comes first, as the system
  // text precedes the messages in the body.
  expect(JSON.stringify(sent()).match(/\w+@example\.org/g)).toEqual(
    redactPII ? null : ['ada@example.org', 'bob@example.org'],
  );
  // Redaction touches only what is sent: the saved turn keeps the address in either case.
  expect(savedTurns).toMatchObject([{ userMessage: 'Write to bob@example.org' }]);
});
