import { mkdir, realpath } from 'node:fs/promises';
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

type Collaborators = { baseFetch?: ModelFetch; loadLibrary?: LoadInferenceLibrary };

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
  const folder = await realpath(cacheDir);
  const before = await assertEmbeddingCacheWithinQuota(folder, limits);
  const remoteFetch = createRestrictedModelFetch(baseFetch, {
    ...limits,
    maxAggregateBytes: Math.min(maxAggregateBytes, maxCacheBytes - before.bytes),
  });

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
