/*
 * Checks single text generation for the cloud providers against a local fake one. Each test sets
 * the reply, calls `generateOnce`, and looks at the answer or at the request that arrived. The
 * fake is shared and reset before each test, which `requests[0]` relies on.
 */
import { afterAll, beforeEach, expect, test } from 'vitest';
import { startFakeProvider } from '../../../testing/fake-provider.js';
import { createProviderClients } from './provider-clients.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
beforeEach(() => provider.reset());

const settings = { anthropicApiKey: 'a', openaiApiKey: 'o', xaiApiKey: 'x', googleApiKey: 'g' };
const { generateOnce } = createProviderClients({ getSettings: () => settings, baseUrls: provider.baseUrls });

/**
 * Model, the provider it must resolve to, and the path called. OpenAI stands here twice because
 * its models are reached through two endpoints.
 */
const MODELS = [
  ['claude-sonnet-5', 'anthropic', '/v1/messages'],
  ['gpt-4o-mini', 'openai', '/v1/chat/completions'],
  ['gpt-6-astra', 'openai', '/v1/responses'],
  ['grok-4.5', 'xai', '/v1/chat/completions'],
  ['gemini-2.5-flash', 'google', '/v1beta/models/gemini-2.5-flash:generateContent'],
] as const;

test.each(MODELS)('%s answers with its text and what it used', async (model, name, path) => {
  // The pieces join to ` One, two. ` and are trimmed; the thinking stays out of the text. The 600
  // cached tokens are part of the 900, not added to them.
  provider.reply([{ thinking: 'Hm.' }, ' One,', ' two. '], {
    usage: { input: 900, output: 7, cacheRead: 600 },
  });
  const answer = await generateOnce({ model, system: 'Count.', prompt: 'To two' });
  expect(answer).toEqual({
    text: 'One, two.',
    isTruncated: false,
    provider: name,
    model,
    contextVariant: 'standard',
    usage: { inputTokens: 900, outputTokens: 7, cacheReadTokens: 600, cacheCreationTokens: 0 },
  });
  expect(provider.requests).toMatchObject([{ provider: name, model, path }]);
  const sent = JSON.stringify(provider.requests[0]?.body);
  expect(sent).toContain('Count.');
  expect(sent).toContain('To two');
});

test.each(['claude-fable-5-1', 'gpt-5.6-luna', 'gpt-6-astra'])(
  '%s, which thinks at the expense of its answer, gets room for both',
  async (model) => {
    // Thoughts of 15,000 tokens would use up the 300 asked for many times over, so the limit sent
    // must be higher.
    provider.reply('Hello.', { thoughtTokens: 15_000 });
    const answer = await generateOnce({ model, prompt: 'Hi', maxTokens: 300, temperature: 0.3 });
    expect(answer).toMatchObject({ text: 'Hello.', isTruncated: false });
    expect(provider.requests[0]?.body).not.toHaveProperty('temperature');
  },
);

test('a model that declines gives an empty text, a failing one its error', async () => {
  provider.refuse('cyber');
  // Declining resolves with the category as `refusal`, while a failed request rejects and keeps
  // its status.
  expect(await generateOnce({ model: 'claude-opus-5', prompt: 'Hi' })).toMatchObject({
    text: '',
    refusal: 'cyber',
  });
  provider.fail(529);
  await expect(generateOnce({ model: 'claude-opus-5', prompt: 'Hi' })).rejects.toMatchObject({ status: 529 });
  await expect(generateOnce({ model: 'local:a.gguf', prompt: 'Hi' })).rejects.toThrow(
    'local:a.gguf is a local model',
  );
});

test('half an answer is a failure, not a shorter answer', async () => {
  for (const [model] of MODELS) {
    provider.reply('One, two, three, four, five.', { cutOff: true });
    // The model as second argument names the culprit when the loop fails.
    await expect(generateOnce({ model, prompt: 'Count' }), model).rejects.toThrow();
  }
});
