import { afterAll, expect, test, vi } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
import { startFakeProvider } from '../../testing/fake-provider.js';

const provider = await startFakeProvider();
Object.assign(process.env, provider.env);
afterAll(() => provider.stop());
// The store tells of every record that it writes.
vi.spyOn(console, 'error').mockImplementation(() => {});
vi.spyOn(console, 'warn').mockImplementation(() => {});

test('what was said in a chat is found by the memory search', async () => {
  const settings = { openaiApiKey: 'sk-test', preferredModel: 'gpt-5.4' };
  const { request, get } = await startTestServer({ settings });
  provider.reply('High water is at noon.', { to: 'openai' });
  const response = await request('/chat/stream', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({
      messages: [{ role: 'user', content: 'When is high water?' }],
      currentGraphId: 'graph-1',
    }),
  });
  expect(await response.text()).toContain('High water is at noon.');
  await vi.waitFor(async () => {
    const { body } = await get('/memory-search?q=high%20water&mode=substring');
    expect(body).toMatchObject([
      { type: 'conversation', content: 'User: When is high water?\n\nAssistant: High water is at noon.' },
    ]);
  });
  const { body } = await get('/memory-sources/Kestrelbay/conversations/files');
  expect(body.files).toMatchObject([{ name: 'graph-1__graph-1.jsonl', messageCount: 1 }]);
});

test('a memory store that cannot be opened is told, not shown as empty', async () => {
  const memoryStore = async () => {
    throw new Error('damaged');
  };
  const { get } = await startTestServer({ serviceLoaders: { memoryStore } });
  for (const path of ['/memory-info', '/memo/a/linked', '/memory/a/neighbors']) {
    expect(await get(path)).toEqual({ status: 500, body: { error: 'MemoryManager not available' } });
  }
  expect(await get('/memory-search?q=tide&meta=1&type=memo')).toEqual({
    status: 200,
    body: {
      results: [],
      appliedFilters: { scope: 'global', filters: {}, mode: 'hybrid' },
      resultCount: 0,
    },
  });
});

test('whole conversations are told to no program outside', async () => {
  const { request } = await startTestServer();
  const headers = { 'x-kestrelbay-actor': 'external-ai' };
  for (const path of ['/past-conversations', '/past-conversations/graph-1', '/memory-sources']) {
    expect((await request(path, { headers })).status).toBe(403);
    expect((await request(path)).status).not.toBe(403);
  }
});
