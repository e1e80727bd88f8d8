import { afterAll, beforeEach, expect, test } from 'vitest';
import { PICTURE_PROVIDERS } from '#shared/models/pictures.js';
import { findBase64PictureType } from '#shared/values/picture-type.js';
import { requestImage } from '../utils/models/image-generation/request-image.js';
import { createProviderClients } from '../utils/models/providers/provider-clients.js';
import { startFakeProvider } from './fake-provider.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
beforeEach(() => provider.reset());

const settings = { anthropicApiKey: 'a', openaiApiKey: 'o', xaiApiKey: 'x', googleApiKey: 'g' };
const clients = createProviderClients({ getSettings: () => settings, baseUrls: provider.baseUrls });

const messages = [{ role: 'user' as const, content: 'Read a.md' }];

test('the Anthropic library reads the same message whole and streamed', async () => {
  const client = await clients.anthropic();
  const request = { model: 'claude-opus-5', max_tokens: 100, messages };
  const read = { tool: 'fs-read', id: 'toolu_1', arguments: { path: 'my notes/a.md' } };
  const script = () =>
    provider.reply(['Let me see.', { thinking: 'Which file?' }, 'This one.', read], {
      usage: { input: 10, output: 20, cacheRead: 30, cacheCreation: 40 },
    });
  script();
  const whole = await client.messages.create(request);
  script();
  const streamed = await client.messages.stream(request).finalMessage();
  expect(whole).toMatchObject({
    stop_reason: 'tool_use',
    content: [
      { type: 'text', text: 'Let me see.' },
      { type: 'thinking', thinking: 'Which file?' },
      { type: 'text', text: 'This one.' },
      { type: 'tool_use', id: 'toolu_1', name: 'fs-read', input: { path: 'my notes/a.md' } },
    ],
    usage: {
      input_tokens: 10,
      output_tokens: 20,
      cache_read_input_tokens: 30,
      cache_creation_input_tokens: 40,
    },
  });
  expect(streamed).toMatchObject(JSON.parse(JSON.stringify(whole)));
});

test('the OpenAI library reads the same completion whole and streamed, broken arguments included', async () => {
  const client = await clients.openai();
  const script = () =>
    provider.reply(['Let me see.', { tool: 'fs-read', id: 'call_1', arguments: '{"path": "a.' }], {
      usage: { input: 10, output: 20, cacheRead: 5 },
    });
  script();
  const whole = await client.chat.completions.create({ model: 'gpt-5.5', messages });
  script();
  const stream = client.chat.completions.stream({
    model: 'gpt-5.5',
    messages,
    stream_options: { include_usage: true },
  });
  const streamed = await stream.finalChatCompletion();
  expect(whole.choices[0]).toMatchObject({
    finish_reason: 'tool_calls',
    message: {
      content: 'Let me see.',
      tool_calls: [{ function: { name: 'fs-read', arguments: '{"path": "a.' } }],
    },
  });
  expect(streamed.choices[0]?.message.tool_calls).toMatchObject(whole.choices[0]!.message.tool_calls!);
  expect(streamed.usage).toEqual(whole.usage);
});

test('the OpenAI library reads the same response whole and streamed', async () => {
  const client = await clients.openai();
  const script = () =>
    provider.reply(['Let me see.', { tool: 'fs-read', id: 'call_1', arguments: { path: 'a.md' } }]);
  script();
  const whole = await client.responses.create({ model: 'gpt-6-astra', input: 'Read a.md' });
  script();
  const streamed = await client.responses
    .stream({ model: 'gpt-6-astra', input: 'Read a.md' })
    .finalResponse();
  expect(whole).toMatchObject({
    output_text: 'Let me see.',
    output: [{ type: 'message' }, { type: 'function_call', name: 'fs-read', arguments: '{"path":"a.md"}' }],
  });
  expect(streamed.output).toMatchObject(whole.output);
});

test('the Google library reads the same answer whole and streamed', async () => {
  const client = await clients.google();
  const request = { model: 'gemini-2.5-pro', contents: 'Read a.md' };
  const script = () =>
    provider.reply(['Let me see.', { tool: 'fs-read', id: 'call_1', arguments: { path: 'a.md' } }]);
  script();
  const whole = await client.models.generateContent(request);
  script();
  const calls = [];
  let text = '';
  for await (const { candidates, functionCalls } of await client.models.generateContentStream(request)) {
    text += candidates?.[0]?.content?.parts?.[0]?.text ?? '';
    calls.push(...(functionCalls ?? []));
  }
  expect(whole.candidates?.[0]?.content?.parts?.[0]).toEqual({ text });
  expect(whole.functionCalls).toEqual([{ name: 'fs-read', args: { path: 'a.md' } }]);
  expect(calls).toEqual(whole.functionCalls);
});

test('a caller who leaves in the middle is noted, and replies wait for whom they are meant', async () => {
  provider.reply('For Grok', { to: 'xai' });
  provider.reply('One two three four five six', { to: 'claude-opus-5', pauseMs: 20 });
  const stream = (await clients.anthropic()).messages.stream({
    model: 'claude-opus-5',
    max_tokens: 9,
    messages,
  });
  await new Promise((resolve) => stream.once('text', resolve));
  stream.abort();
  await expect(stream.done()).rejects.toThrow();
  await expect.poll(() => provider.requests[0]?.cancelled).toBe(true);
  const answer = await (await clients.openai('xai')).chat.completions.create({ model: 'grok-4.5', messages });
  expect(answer.choices[0]?.message.content).toBe('For Grok');
});

const call = { id: 'c1', type: 'function', function: { name: 'fs-read', arguments: '{}' } };
const user = messages[0];

test('whoever tries out pictures gets one from every provider that draws', async () => {
  for (const picture of Object.values(PICTURE_PROVIDERS)) {
    const [model = ''] = Object.keys(picture.models);
    const { image } = await requestImage(clients, picture, {
      prompt: 'Fog & <tide>',
      model,
      size: '300x200',
    });
    expect(findBase64PictureType(image!)).toBe('image/png');
  }
});

test.each([
  [
    'anthropic/v1/messages',
    {
      max_tokens: 1,
      messages: [user, { role: 'assistant', content: [{ type: 'tool_use', id: 'c1' }] }, user],
    },
    'c1 has no tool_result',
  ],
  ['anthropic/v1/messages', { max_tokens: 1, messages, tools: [{ name: 'a.b' }] }, 'should match pattern'],
  [
    'anthropic/v1/messages',
    { model: 'claude-opus-5', max_tokens: 1, messages: [user, { role: 'assistant', content: 'It' }] },
    'does not support assistant message prefill',
  ],
  [
    'openai/v1/chat/completions',
    { messages, response_format: { json_schema: { schema: { type: 'object', properties: {} } } } },
    "'additionalProperties' is required",
  ],
  [
    'openai/v1/chat/completions',
    {
      messages: [user, { role: 'assistant', tool_calls: [call] }, user, { role: 'tool', tool_call_id: 'c1' }],
    },
    'Missing: c1',
  ],
  [
    'openai/v1/chat/completions',
    { model: 'gpt-5.5', max_tokens: 1, messages },
    "'max_tokens' is not supported",
  ],
  ['openai/v1/responses', { input: [{ type: 'function_call', call_id: 'c1' }] }, 'No tool output found'],
  [
    'google/v1beta/models/gemini-2.5-pro:generateContent',
    {
      contents: [
        { role: 'user', parts: [{ text: 'Hi' }] },
        { role: 'model', parts: [{ functionCall: {} }, { functionCall: {} }] },
        { role: 'user', parts: [{ functionResponse: {} }] },
      ],
    },
    'number of function response parts',
  ],
  [
    'google/v1beta/models/gemini-2.5-pro:generateContent',
    { contents: [{ parts: [{ text: 'Hi' }] }], tools: [{ functionDeclarations: [] }] },
    'must have one initialized field',
  ],
  [
    'google/v1beta/models/gemini-2.5-pro:generateContent',
    { tools: [{ functionDeclarations: [{ name: 'a', parameters: { items: { $ref: '#/$defs/b' } } }] }] },
    'Unknown name \\"$ref\\"',
  ],
])('%s refuses what the provider would refuse: %j', async (path, body, message) => {
  const response = await fetch(new URL(`/${path}`, provider.baseUrls.openai), {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: 'Bearer a', 'x-goog-api-key': 'a' },
    body: JSON.stringify({ model: 'any', ...body }),
  });
  expect(response.status).toBe(400);
  expect(await response.text()).toContain(message);
});
