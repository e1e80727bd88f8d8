/*
 * Checks that an import which is cut short keeps what it has stored, and that uploading the same
 * file again brings the rest. One test cancels the job from the registry, the other makes file
 * appends fail as a full disk would. Both compare the counts of the runs, which have to add up to
 * the 300 chats.
 */
import { open } from 'node:fs/promises';
import { setImmediate } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { createChatGptImportRoutes } from './chatgpt.js';
import { createGrokImportRoutes } from './grok.js';
import { openImportProfile } from './test-import-profile.js';

/**
 * One message for each chat, so the count of imported messages can be compared with the number of
 * chats.
 */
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
  // The upload is not awaited yet: its job must be listed before it can be cancelled, and must not
  // have ended.
  while (registry.listJobs().length === 0) await setImmediate();
  registry.cancelJob(registry.listJobs()[0]!);
  const { imported } = (await stopped).body;
  expect(imported).toBeLessThan(CHATS.length);
  // If 40 messages were stored before the stop, this run brings 260 and skips 40.
  expect((await upload(path, file)).body).toMatchObject({
    imported: CHATS.length - imported,
    skippedDuplicates: imported,
  });
});

test('a disk that fills up ends the import, which tells so once and goes on when there is room', async () => {
  const { upload } = await openImportProfile(createChatGptImportRoutes);
  const file = { chatgptFile: ['conversations.json', CHATS] } as Record<string, [string, unknown]>;
  const makeRoom = await fillDiskAfter(100);
  expect(await upload('/import-chatgpt-file', file)).toMatchObject({
    status: 200,
    body: { imported: 100, errors: [expect.stringMatching(/^The disk is full.*the same file goes on/)] },
  });
  // Still no room: a run that cannot store anything is refused with 507, unlike the one above,
  // which kept 100.
  const { status, body } = await upload('/import-chatgpt-file', file);
  expect([status, body.error]).toEqual([507, 'The disk is full. Make room on it, then try again.']);
  makeRoom();
  const { imported, skippedDuplicates } = (await upload('/import-chatgpt-file', file)).body;
  expect([imported, skippedDuplicates]).toEqual([200, 100]);
});

async function fillDiskAfter(appends: number): Promise<() => void> {
  // Opened just to reach the prototype that file handles share, where appendFile can be replaced
  // for handles opened later.
  const file = await open(import.meta.filename);
  await file.close();
  const files = Object.getPrototypeOf(file);
  const { appendFile } = files;
  let room = appends;
  const spy = vi.spyOn(files, 'appendFile').mockImplementation(async function (this: unknown, ...args) {
    if (room <= 0) throw Object.assign(new Error('ENOSPC: no space left on device'), { code: 'ENOSPC' });
    room -= 1;
    return appendFile.apply(this, args);
  });
  return () => spy.mockRestore();
}
