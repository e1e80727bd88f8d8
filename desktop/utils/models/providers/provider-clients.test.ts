import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startFakeProvider } from '../../../testing/fake-provider.js';
import { describeProviderFailure } from '../chat/provider-failure.js';
import { createProviderClients } from './provider-clients.js';
import { createProviderFetch } from './provider-fetch.js';

const KEYS = {
  anthropicApiKey: 'anthropic-secret',
  openaiApiKey: 'openai-secret',
  xaiApiKey: 'xai-secret',
  googleApiKey: 'google-secret',
};

const provider = await startFakeProvider();
afterAll(() => provider.stop());
beforeEach(() => provider.reset());
afterEach(() => vi.unstubAllEnvs());

const clients = createProviderClients({ getSettings: () => KEYS, baseUrls: provider.baseUrls });

const LETTER = 'From: Ada Lovelace, ada@example.org';

const CALLS = [
  {
    name: 'anthropic',
    path: '/v1/messages',
    header: ['authorization', 'Bearer anthropic-secret'],
    ask: async ({ anthropic } = clients) =>
      (await anthropic()).messages.create({
        model: 'claude-sonnet-5',
        max_tokens: 10,
        messages: [{ role: 'user', content: LETTER }],
      }),
  },
  {
    name: 'openai',
    path: '/v1/chat/completions',
    header: ['authorization', 'Bearer openai-secret'],
    ask: async ({ openai } = clients) =>
      (await openai()).chat.completions.create({
        model: 'gpt-5.5',
        messages: [{ role: 'user', content: LETTER }],
      }),
  },
  {
    name: 'xai',
    path: '/v1/chat/completions',
    header: ['authorization', 'Bearer xai-secret'],
    ask: async ({ openai } = clients) =>
      (await openai('xai')).chat.completions.create({
        model: 'grok-4.5',
        messages: [{ role: 'user', content: LETTER }],
      }),
  },
  {
    name: 'google',
    path: '/v1beta/models/gemini-2.5-pro:generateContent',
    header: ['x-goog-api-key', 'google-secret'],
    ask: async ({ google } = clients) =>
      (await google()).models.generateContent({ model: 'gemini-2.5-pro', contents: LETTER }),
  },
] as const;

test.each(CALLS)('$name is called at its base address, with its own key in a header only', async (call) => {
  // What other programs leave in the environment must not reach a provider, nor change who is called.
  vi.stubEnv('ANTHROPIC_API_KEY', 'stranger');
  vi.stubEnv('ANTHROPIC_AUTH_TOKEN', 'stranger');
  vi.stubEnv('OPENAI_API_KEY', 'stranger');
  vi.stubEnv('OPENAI_ORG_ID', 'stranger');
  vi.stubEnv('OPENAI_PROJECT_ID', 'stranger');
  vi.stubEnv('GOOGLE_API_KEY', 'stranger');
  vi.stubEnv('GOOGLE_GENAI_USE_VERTEXAI', 'true');
  await call.ask();
  const { path, headers, body } = provider.requests[0]!;
  expect({ path, key: headers[call.header[0]] }).toEqual({ path: call.path, key: call.header[1] });
  expect(JSON.stringify({ path, body })).not.toMatch(/secret/);
  expect(JSON.stringify(headers)).not.toMatch(/stranger/);
});

test.each(CALLS)('$name gets no names and addresses where the user wants them masked', async ({ ask }) => {
  const settings = { ...KEYS, redactPII: false };
  const ownClients = createProviderClients({ getSettings: () => settings, baseUrls: provider.baseUrls });
  await ask(ownClients);
  settings.redactPII = true;
  await ask(ownClients);
  const [open, masked] = provider.requests.map(({ body }) => JSON.stringify(body));
  expect(open).toContain(LETTER);
  expect(masked).toBe(open!.replace(LETTER, 'From: [PERSON], [EMAIL]'));
});

test.each(CALLS)('the environment can name another base address for $name', async ({ ask, path }) => {
  for (const [name, value] of Object.entries(provider.env)) vi.stubEnv(name, value);
  await ask(createProviderClients({ getSettings: () => KEYS }));
  expect(provider.requests).toMatchObject([{ path }]);
});

test.each(CALLS)(
  'a failed call to $name is not repeated, and its error tells no key',
  async ({ name, ask }) => {
    provider.fail(429, `Rate limit reached for ${name}-secret`);
    const error = await ask().catch((reason) => reason);
    expect(error).toMatchObject({
      status: 429,
      message: expect.stringContaining('Rate limit reached for [key]'),
    });
    expect(JSON.stringify([error, String(error.stack)])).not.toContain('secret');
    expect(provider.requests).toHaveLength(1);
  },
);

test.each([
  ['', 'OpenAI API key not configured'],
  // A key that the settings could not open.
  ['v1:c2VhbGVk', 'OpenAI API key not configured'],
  ['sk-secret\u2019', 'Invalid OpenAI API key: it holds characters that no key has'],
])('the key "%s" is not sent', async (openaiApiKey, message) => {
  const { openai } = createProviderClients({ getSettings: () => ({ openaiApiKey }) });
  await expect(openai()).rejects.toThrow(new Error(message));
});

test.each([
  ['does not answer', ''],
  ['breaks off its answer', 'data: a\n\n'],
])('a provider that %s is given up in the end, and the user is told so', async (_case, beginning) => {
  const silent = createServer((_req, res) => {
    if (beginning) res.write(beginning);
  });
  await once(silent.listen(0, '127.0.0.1'), 'listening');
  const ask = createProviderFetch((text) => text, 200);
  const failure = await ask(`http://127.0.0.1:${(silent.address() as AddressInfo).port}`)
    .then((answer) => answer.text())
    .catch(describeProviderFailure);
  expect(failure).toBe('The provider has fallen silent. Try again, or go on with another model.');
  silent.closeAllConnections();
  silent.close();
});

test('an answer can be stopped however long it has been written', async () => {
  setFlagsFromString('--expose-gc');
  provider.reply('word '.repeat(999), { pauseMs: 20 });
  const stop = new AbortController();
  let written = '';
  const answer = clients.playRound('openai', {
    model: 'gpt-5.4',
    maxTokens: 100,
    messages: [{ role: 'user', content: 'Hi' }],
    signal: stop.signal,
    onEvent(event) {
      if (event.type === 'text') written += event.text;
    },
  });
  await vi.waitUntil(() => written);
  // Whatever only this call holds on to weakly is gone afterwards.
  runInNewContext('gc')();
  await new Promise((resolve) => setTimeout(resolve, 50));
  stop.abort();
  await expect(answer).rejects.toThrow('aborted');
  expect(written.length).toBeLessThan(4000);
});
