import { expect, test, vi } from 'vitest';
import type { CloudProvider } from '#shared/models/catalog.js';
import { isColumn } from '../streams/test-conversation.js';
import { keysOf } from '../testing/provider-answers.js';
import { buildDefaultGraph } from './starting-graph.js';

test.each<[string, CloudProvider[], string]>([
  ['anthropic', ['openai', 'anthropic'], 'claudeInput'],
  ['xai', ['openai', 'xai'], 'grokInput'],
  // Its first message would fail.
  ['anthropic', ['google'], 'geminiInput'],
  ['local', ['openai'], 'localChatInput'],
  ['anthropic', [], 'claudeInput'],
])('whoever prefers %s and has keys for %j begins with a %s', async (provider, keys, type) => {
  const answers: Record<string, object> = {
    '/api/model-info': { provider },
    '/api/health/providers': keysOf(...keys),
  };
  vi.stubGlobal('fetch', async (path: string) => Response.json(answers[path] ?? { metadata: {} }));
  const { nodes } = await buildDefaultGraph();
  expect(nodes).toMatchObject([{ id: 'context-profile-1' }, { id: 'chat-input-1', type }]);
  expect(isColumn(nodes)).toBe(true);
});
