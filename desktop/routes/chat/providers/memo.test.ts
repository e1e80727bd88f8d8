import { afterAll, expect, test } from 'vitest';
import { startTestServer } from '../../../server/test-server.js';
import { startFakeProvider } from '../../../testing/fake-provider.js';

const provider = await startFakeProvider();
Object.assign(process.env, provider.env);
afterAll(async () => {
  for (const name of Object.keys(provider.env)) delete process.env[name];
  await provider.stop();
});

const api = await startTestServer({
  settings: { anthropicApiKey: 'a', openaiApiKey: 'o', googleApiKey: 'g', xaiApiKey: 'x' },
});

test.each(['anthropic', 'openai', 'google', 'xai'])(
  'a memo in the voice of %s is written by its own model',
  async (targetGenus) => {
    provider.reply('A calm week.');
    const messages = [{ role: 'user', content: 'Sum up the week.' }];
    const { status, body } = await api.post('/memo/generate', { messages, targetGenus });
    expect(body).toMatchObject({ memo: 'A calm week.', provider: targetGenus });
    expect(status).toBe(200);
    expect(provider.requests.at(-1)?.provider).toBe(targetGenus);
  },
);
