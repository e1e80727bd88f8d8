import { mkdir } from 'node:fs/promises';
import { openFileSource } from '#base/archives/file-source.js';
import { rm } from '#base/files/rename-and-remove.js';
import { findRealPath } from '#base/paths/canonical-path.js';
import { boundedInteger } from './bounded-integer.js';
import { assertEmbeddingCacheWithinQuota, type CacheQuota, type CacheSize } from './embedding-cache.js';
import {
  EMBEDDING_MODEL,
  EMBEDDING_REVISION,
  MAX_MODEL_AGGREGATE_BYTES,
  MAX_MODEL_CACHE_BYTES,
} from './embedding-model.js';
import {
  type LoadInferenceLibrary,
  loadInferenceLibrary,
  openFeatureExtractor,
} from './inference-library.js';
import {
  createRestrictedModelFetch,
  type ModelFetch,
  type ModelFetchLimits,
} from './restricted-model-fetch.js';

/** What the acquisition child is told. */
export type AcquisitionConfig = { cacheDir: string; model: string; revision: string } & CacheQuota &
  ModelFetchLimits;

type Collaborators = {
  baseFetch?: ModelFetch;
  loadLibrary?: LoadInferenceLibrary;
  onProgress?: (percent: number) => void;
};

/** The library's name for a file until it is complete. */
const UNFINISHED_FILE = /\.tmp\.\d+\.[0-9a-z]+$/;

/**
 * Downloads what is missing of the fixed model. Only the acquisition child runs this: while it does, the process has
 * no other way to the network.
 */
export async function runEmbeddingAcquisition({
  cacheDir,
  model,
  revision,
  baseFetch = globalThis.fetch,
  loadLibrary = loadInferenceLibrary,
  onProgress,
  ...limits
}: AcquisitionConfig & Collaborators): Promise<CacheSize> {
  if (!cacheDir || model !== EMBEDDING_MODEL || revision !== EMBEDDING_REVISION) {
    throw new Error('Embedding acquisition received an invalid fixed-model request');
  }
  const maxCacheBytes = boundedInteger(
    limits.maxCacheBytes,
    MAX_MODEL_CACHE_BYTES,
    'embedding cache byte limit',
  );
  const maxAggregateBytes = boundedInteger(
    limits.maxAggregateBytes,
    MAX_MODEL_AGGREGATE_BYTES,
    'model aggregate byte limit',
    { isZeroAllowed: true },
  );
  await mkdir(cacheDir, { recursive: true });
  const folder = await findRealPath(cacheDir);
  await removeUnfinishedFiles(folder);
  const before = await assertEmbeddingCacheWithinQuota(folder, limits);
  const remoteFetch = createRestrictedModelFetch(
    baseFetch,
    { ...limits, maxAggregateBytes: Math.min(maxAggregateBytes, maxCacheBytes - before.bytes) },
    onProgress,
  );

  const ownFetch = globalThis.fetch;
  globalThis.fetch = remoteFetch as typeof fetch;
  let failure: unknown;
  try {
    await openFeatureExtractor({ cacheDir: folder, loadLibrary, remoteFetch });
  } catch (error) {
    failure = error;
  } finally {
    globalThis.fetch = ownFetch;
  }
  // A folder over its limits matters more than what went wrong on the way there.
  const after = await assertEmbeddingCacheWithinQuota(folder, limits);
  if (failure !== undefined) throw failure;
  return after;
}

/** Each download that was ended halfway leaves its part behind, and a few of them would fill the folder for good. */
async function removeUnfinishedFiles(folder: string): Promise<void> {
  const { files } = await openFileSource(folder);
  const unfinished = files.filter(({ path }) => UNFINISHED_FILE.test(path));
  await Promise.all(unfinished.map(({ location }) => rm(location!, { force: true })));
}
