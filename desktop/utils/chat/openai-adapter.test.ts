import { afterAll, beforeEach, expect, test } from 'vitest';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { createProviderClients } from '../providers/provider-clients.js';
import { createOpenAIAdapter } from './openai-adapter.js';
import type { OpenAIMessage } from './openai-messages.js';
import { convertToolsToOpenAI } from './tool-converters.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
beforeEach(() => provider.reset());

const callOpenAIAdapted = createOpenAIAdapter();
const clients = createProviderClients({
  getSettings: () => ({ openaiApiKey: 'o', xaiApiKey: 'x' }),
  baseUrls: provider.baseUrls,
});
const client = await clients.openai();

const tools = convertToolsToOpenAI([
  { name: 'fs-read', description: 'Reads', parameters: { type: 'object' } },
]);
const user = { role: 'user', content: 'Hi' };
const image = { type: 'image_url', image_url: { url: 'data:image/png;base64,AA' } };

test.each([
  ['gpt-5.5', client],
  ['grok-4.5', await clients.xai()],
])('%s gets the request as it is', async (model, client) => {
  await callOpenAIAdapted(client, { model, messages: [user], tools, max_completion_tokens: 8000 });
  expect(provider.requests[0]).toMatchObject({
    path: '/v1/chat/completions',
    body: { model, messages: [user], tools, max_completion_tokens: 8000 },
  });
});

test('a whole tool loop with a model of the Responses interface', async () => {
  const messages: OpenAIMessage[] = [
    { role: 'system', content: 'Be kind.' },
    { role: 'system', content: 'Be short.' },
    {
      role: 'user',
      content: [{ type: 'text', text: 'Look' }, image, { type: 'image_url', image_url: 'https://a.org' }],
    },
  ];
  const ask = () =>
    callOpenAIAdapted(client, { model: 'gpt-6-astra', messages, tools, max_completion_tokens: 8000 });

  provider.reply(
    ['Let me see.', { tool: 'fs-read', id: 'c1', arguments: '{"path":' }, { tool: 'fs-read', id: 'c2' }],
    {
      usage: { input: 100, output: 20, cacheRead: 80 },
    },
  );
  const first = await ask();
  expect(first).toEqual({
    choices: [
      {
        message: {
          role: 'assistant',
          content: 'Let me see.',
          tool_calls: [
            { id: 'c1', type: 'function', function: { name: 'fs-read', arguments: '{"path":' } },
            { id: 'c2', type: 'function', function: { name: 'fs-read', arguments: '{}' } },
          ],
        },
        finish_reason: 'tool_calls',
      },
    ],
    usage: {
      prompt_tokens: 100,
      completion_tokens: 20,
      total_tokens: 120,
      prompt_tokens_details: { cached_tokens: 80 },
    },
  });

  const { content, tool_calls } = first.choices[0]!.message;
  messages.push(
    { role: 'assistant', content, tool_calls: tool_calls as OpenAIMessage['tool_calls'] },
    { role: 'tool', tool_call_id: 'c1', content: 'broken' },
    { role: 'tool', tool_call_id: 'c2', content: { text: 'notes' } },
  );
  provider.reply([]);
  expect((await ask()).choices).toEqual([
    { message: { role: 'assistant', content: null }, finish_reason: 'stop' },
  ]);
  expect(provider.requests[1]).toMatchObject({
    path: '/v1/responses',
    body: {
      instructions: 'Be kind.\nBe short.',
      max_output_tokens: 8000,
      tools: [
        {
          type: 'function',
          name: 'fs-read',
          description: 'Reads',
          parameters: { type: 'object' },
          strict: false,
        },
      ],
      input: [
        {
          role: 'user',
          content: [
            { type: 'input_text', text: 'Look' },
            { type: 'input_image', image_url: 'data:image/png;base64,AA' },
            { type: 'input_image', image_url: 'https://a.org' },
          ],
        },
        { role: 'assistant', content: 'Let me see.' },
        { type: 'function_call', call_id: 'c1', name: 'fs-read', arguments: '{"path":' },
        { type: 'function_call', call_id: 'c2', name: 'fs-read', arguments: '{}' },
        { type: 'function_call_output', call_id: 'c1', output: 'broken' },
        { type: 'function_call_output', call_id: 'c2', output: '{"text":"notes"}' },
      ],
    },
  });
});

test('what is empty is not sent, and missing usage counts as none', async () => {
  const nothing = { messages: [user], tools: [], max_completion_tokens: 0 };
  await callOpenAIAdapted(client, { model: 'gpt-5.5', ...nothing });
  expect(provider.requests[0]?.body).toEqual({ model: 'gpt-5.5', messages: [user] });

  provider.replyRaw({ object: 'response', output: [] });
  const { usage } = await callOpenAIAdapted(client, { model: 'gpt-5.6-sol', ...nothing });
  expect(usage).toMatchObject({ prompt_tokens: 0, completion_tokens: 0, total_tokens: 0 });
  expect(provider.requests[1]?.body).toEqual({ model: 'gpt-5.6-sol', input: [user], store: false });
});
