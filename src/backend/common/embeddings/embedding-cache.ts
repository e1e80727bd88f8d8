/*
 * Decides where the model cache lies and measures it against a byte and an entry limit. The walk
 * adds to one shared total and stops at the first breach, so a returned size is always within both
 * limits.
 */
import { lstat, readdir } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import { isMissing } from '#base/files/json-file.js';
import { defaultMemoryRoot } from '../shards/shard-path.js';
import { boundedInteger } from './bounded-integer.js';
import { MAX_MODEL_CACHE_BYTES, MAX_MODEL_CACHE_ENTRIES } from './embedding-model.js';

export type CacheQuota = { maxCacheBytes?: number; maxCacheEntries?: number };
export type CacheSize = { bytes: number; entries: number };

const RUNTIME_CACHE_FOLDER = 'transformers';

/** Where a profile keeps its copy of the model: beside its memories, so that profiles share no files. */
export function getEmbeddingCacheDir(
  memoryRoot = process.env.KESTRELBAY_MEMORY_PATH || defaultMemoryRoot(),
): string {
  // A memory root of `/data/memory` gives `/data/cache/transformers`.
  return join(dirname(resolve(memoryRoot)), 'cache', RUNTIME_CACHE_FOLDER);
}

/** Measures the folder; throws when it is over its limits or holds anything but plain files and folders. */
export async function assertEmbeddingCacheWithinQuota(
  cacheDir: string,
  quota: CacheQuota = {},
): Promise<CacheSize> {
  const maxBytes = boundedInteger(quota.maxCacheBytes, MAX_MODEL_CACHE_BYTES, 'embedding cache byte limit');
  const maxEntries = boundedInteger(
    quota.maxCacheEntries,
    MAX_MODEL_CACHE_ENTRIES,
    'embedding cache entry limit',
  );
  const size: CacheSize = { bytes: 0, entries: 0 };

  async function measure(path: string) {
    // `lstat` looks at the link itself; `stat` would follow it and measure files outside the
    // folder.
    const stats = await lstat(path);
    if (stats.isSymbolicLink()) throw new Error('Embedding cache may not contain symbolic links');
    if (stats.isFile()) {
      size.bytes += stats.size;
      if (size.bytes > maxBytes) throw new Error(`Embedding cache exceeds ${maxBytes} bytes`);
      return;
    }
    if (!stats.isDirectory()) {
      throw new Error('Embedding cache may contain only regular files and directories');
    }
    const names = await readdir(path);
    size.entries += names.length;
    // Checked before going down, so that an overfull folder fails without a look at its files.
    // Folders count as entries but add no bytes.
    if (size.entries > maxEntries) throw new Error(`Embedding cache exceeds ${maxEntries} entries`);
    for (const name of names) await measure(join(path, name));
  }

  try {
    // Only a missing top folder counts as empty. An entry that vanishes during the walk makes the
    // measuring fail.
    await lstat(cacheDir);
  } catch (error) {
    if (isMissing(error)) return size;
    throw error;
  }
  await measure(cacheDir);
  return size;
}
