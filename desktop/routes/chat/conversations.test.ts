import { afterAll, expect, test, vi } from 'vitest';
import { MemoryManager } from '#store/memory-manager.js';
import { embedTopics } from '#store/vectors/test-embedder.js';
import { startTestServer } from '../../server/test-server.js';
import { startFakeProvider } from '../../testing/fake-provider.js';

const provider = await startFakeProvider();
for (const [name, value] of Object.entries(provider.env)) vi.stubEnv(name, value);
afterAll(async () => {
  vi.unstubAllEnvs();
  await provider.stop();
});
// The store tells of every record that it writes.
vi.spyOn(console, 'error').mockImplementation(() => {});
vi.spyOn(console, 'warn').mockImplementation(() => {});

class SearchableMemory extends MemoryManager {
  constructor({ baseMemoryPath }: { baseMemoryPath: string }) {
    super({ baseMemoryPath, embeddingProviderFactory: embedTopics });
  }
}

const { request, get } = await startTestServer({
  settings: {
    anthropicApiKey: 'a',
    openaiApiKey: 'o',
    googleApiKey: 'g',
    xaiApiKey: 'x',
    crossConversationMemory: { maxItems: 10 },
  },
  serviceLoaders: { memoryStore: async () => ({ MemoryManager: SearchableMemory }) },
});

async function say(path: string, content: string, currentGraphId: string): Promise<string> {
  const response = await request(path, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    // Gemini's first answer counts only with a tool call, unless the request is one that forces tools.
    body: JSON.stringify({ messages: [{ role: 'user', content }], currentGraphId, toolMode: 'force' }),
  });
  return response.text();
}

test.each([
  '/chat/stream',
  '/claude-chat/stream',
  '/gpt-chat/stream',
  '/gemini-chat/stream',
  '/grok-chat/stream',
])('%s knows in one conversation what was said in another', async (path) => {
  const answer = `Ferns grow behind the garden shed, says ${path}.`;
  provider.reply(answer);
  expect(await say(path, 'What grows in shade?', path)).toContain(answer);
  await expect
    .poll(async () => JSON.stringify((await get('/vector-search?q=garden')).body))
    .toContain(answer);

  await say(path, 'Shall I water the garden today?', 'another');
  expect(JSON.stringify(provider.requests.at(-1)?.body)).toContain(answer);
});
