import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { isUnfinishedFile } from '#base/files/leftovers.js';
import { createTestConversation } from '../../../src/backend/server/utils/importers/chatgpt/test-exports.js';
import { type BuiltApplication, moveInto, startBuiltApplication } from './built-application.js';

const CONVERSATIONS = 1000;

const folder = await mkdtemp(join(tmpdir(), 'interrupted-'));
const home = await moveInto(folder);
const profileDir = join(home.dataRoot, 'users', 'alice');
const importedDir = join(profileDir, 'memories', 'ChatGPT', 'imported');
await mkdir(profileDir, { recursive: true });
await writeFile(join(home.userDataDir, 'settings.json'), JSON.stringify({ activeProfileId: 'alice' }));

let application: BuiltApplication | undefined;
afterAll(async () => {
  await application?.pullThePlug();
  await rm(folder, { recursive: true, maxRetries: 3 });
});

const countFiles = async () => (await readdir(importedDir).catch(() => [])).length;

test('an import that a power cut has stopped adds only what is missing', async () => {
  const directoryPath = join(folder, 'conversations.json');
  const conversations = Array.from({ length: CONVERSATIONS }, (_, place) =>
    createTestConversation(`Chat ${place}`, ['ok', `Hello ${place}`, 'ok']),
  );
  await writeFile(directoryPath, JSON.stringify(conversations));

  application = startBuiltApplication(home);
  let api = await application.connect();
  api('/import-openai-export', { directoryPath }).catch(() => {});
  await vi.waitUntil(async () => (await countFiles()) > 20, { interval: 5 });
  await application.pullThePlug();
  expect(await countFiles()).toBeLessThan(CONVERSATIONS);
  // As it stands when the power goes between the making of a file and its first line.
  await writeFile(join(importedDir, `chat_${CONVERSATIONS - 1}.jsonl`), '');

  application = startBuiltApplication(home);
  api = await application.connect();
  const { imported, skippedDuplicates } = await (
    await api('/import-openai-export', { directoryPath })
  ).json();
  expect(skippedDuplicates).toBeGreaterThan(0);
  expect(imported + skippedDuplicates).toBe(3 * CONVERSATIONS);

  const files = await Promise.all(
    (await readdir(importedDir))
      // What the power cut has left half written is removed in the background, perhaps not yet.
      .filter((name) => !isUnfinishedFile(name))
      .map((name) => readFile(join(importedDir, name), 'utf8')),
  );
  const texts = files.map((lines) =>
    [...lines.matchAll(/"content":"(\w+)/g)].map(([, word]) => word).join(' '),
  );
  expect(texts.filter((text) => text !== 'ok Hello ok')).toEqual([]);
  expect(texts).toHaveLength(CONVERSATIONS);
});
