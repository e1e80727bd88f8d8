import { setImmediate } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { createChatGptImportRoutes } from './chatgpt.js';
import { createGrokImportRoutes } from './grok.js';
import { openImportProfile } from './test-import-profile.js';

const CHATS = Array.from({ length: 300 }, (_, place) => ({
  id: `c${place}`,
  title: `Chat ${place}`,
  mapping: {
    n1: {
      id: 'n1',
      parent: null,
      message: {
        author: { role: 'user' },
        create_time: 1_790_000_000 + place,
        content: { content_type: 'text', parts: [`Hello ${place}`] },
      },
    },
  },
}));

test.each([
  ['/import-chatgpt-file', 'chatgptFile', createChatGptImportRoutes],
  ['/import-grok-file', 'grokFile', createGrokImportRoutes],
] as const)('%s can be stopped, and goes on where it was', async (path, field, createRoutes) => {
  const { upload, registry } = await openImportProfile(createRoutes);
  const file = { [field]: ['conversations.json', CHATS] } as Record<string, [string, unknown]>;
  const stopped = upload(path, file);
  while (registry.listJobs().length === 0) await setImmediate();
  registry.cancelJob(registry.listJobs()[0]!);
  const { imported } = (await stopped).body;
  expect(imported).toBeLessThan(CHATS.length);
  expect((await upload(path, file)).body).toMatchObject({
    imported: CHATS.length - imported,
    skippedDuplicates: imported,
  });
});
