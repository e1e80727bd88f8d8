import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { cleanUpGhostKeystones } from './ghost-keystones.js';

const baseDir = await mkdtemp(join(tmpdir(), 'keystones-'));
afterAll(() => rm(baseDir, { recursive: true }));
await mkdir(join(baseDir, 'Keystone'));

test.each([
  { index: '', isCleaned: false },
  { index: '{"approved": [{"id": "k1"', isCleaned: false },
  { index: '{"approved": [], "pending": []}', isCleaned: true },
])('with the keystone index "$index", memories are removed: $isCleaned', async ({ index, isCleaned }) => {
  await writeFile(join(baseDir, 'Keystone', 'keystone_index.json'), index);
  let cleanups = 0;
  await cleanUpGhostKeystones(
    { memoryManager: {} as never, getKeystoneBaseDir: () => baseDir, debugLog: () => {} },
    {
      cleanupGhostKeystones: async () => {
        cleanups += 1;
      },
    },
  );
  expect(cleanups).toBe(isCleaned ? 1 : 0);
});
