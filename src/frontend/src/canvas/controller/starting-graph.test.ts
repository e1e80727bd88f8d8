import { expect, test, vi } from 'vitest';
import { buildDefaultGraph } from './starting-graph.js';

test.each([
  ['anthropic', ['openai', 'anthropic'], 'claudeInput'],
  ['xai', ['openai', 'xai'], 'gptInput'],
  // Its first message would fail.
  ['anthropic', ['google'], 'geminiInput'],
  ['xai', ['xai'], 'grokInput'],
  ['local', ['openai'], 'localChatInput'],
  ['anthropic', [], 'claudeInput'],
])('whoever prefers %s and has keys for %j begins with a %s', async (provider, keys, type) => {
  const ofProvider = (id: string) => [id, { hasKey: keys.includes(id) }];
  const answers: Record<string, object> = {
    '/api/model-info': { provider },
    '/api/health/providers': {
      providers: Object.fromEntries(['openai', 'anthropic', 'google', 'xai'].map(ofProvider)),
    },
  };
  vi.stubGlobal('fetch', async (path: string) => Response.json(answers[path] ?? {}));
  expect((await buildDefaultGraph()).nodes).toMatchObject([
    { id: 'context-profile-1', position: { x: 50, y: 120 } },
    { id: 'chat-input-1', position: { x: 1420, y: 220 }, type },
  ]);
});
