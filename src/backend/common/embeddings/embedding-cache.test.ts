/*
 * Checks the measuring of the cache folder on one real temporary folder that grows from step to
 * step, so the order of the expectations matters.
 */
import { mkdir, mkdtemp, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { assertEmbeddingCacheWithinQuota } from './embedding-cache.js';

const folder = await mkdtemp(join(tmpdir(), 'embedding-cache-'));
afterAll(() => rm(folder, { recursive: true }));

test('the model cache is measured with all that lies in it, and holds no links', async () => {
  const measure = (maxCacheBytes: number, maxCacheEntries: number) =>
    assertEmbeddingCacheWithinQuota(folder, { maxCacheBytes, maxCacheEntries });
  expect(await assertEmbeddingCacheWithinQuota(join(folder, 'missing'))).toEqual({ bytes: 0, entries: 0 });
  await mkdir(join(folder, 'a', 'b'), { recursive: true });
  await writeFile(join(folder, 'a', 'b', 'c'), '12345');
  // Entries are `a`, `b` and `c`; the measured folder itself does not count. Limits that are met
  // exactly pass, and one less of either fails.
  expect(await measure(5, 3)).toEqual({ bytes: 5, entries: 3 });
  await expect(measure(4, 3)).rejects.toThrow('Embedding cache exceeds 4 bytes');
  await expect(measure(5, 2)).rejects.toThrow('Embedding cache exceeds 2 entries');
  await symlink(join(folder, 'a'), join(folder, 'link'));
  // Both limits are ample here, so only the link can be the cause.
  await expect(measure(100, 100)).rejects.toThrow('may not contain symbolic links');
});
