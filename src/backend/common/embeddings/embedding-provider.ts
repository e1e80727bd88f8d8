import { mkdirSync, realpathSync } from 'node:fs';
import { resolve } from 'node:path';
import { createWorkQueue } from '#base/files/work-queue.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { type AcquisitionRequest, acquireModelInIsolatedProcess } from './acquisition-process.js';
import { getEmbeddingCacheDir } from './embedding-cache.js';
import { EMBEDDING_MODEL, EMBEDDING_REVISION } from './embedding-model.js';
import { openExtractorInThread } from './embedding-thread.js';
import { tensorToVector } from './embedding-vector.js';
import {
  type FeatureExtractor,
  type LoadInferenceLibrary,
  openFeatureExtractor,
} from './inference-library.js';

type EmbeddingProviderOptions = {
  cacheDir?: string;
  /** Downloads the model first when it is not in the cache. */
  allowRemoteModels?: boolean;
  acquisitionSignal?: AbortSignal;
  /** Told the percentage of the download. */
  onAcquisitionProgress?: (percent: number) => void;
  /** Replaces the library, which then works in this thread. */
  loadLibrary?: LoadInferenceLibrary;
  acquireModel?: (request: AcquisitionRequest) => Promise<void>;
};

// One model in memory for each cache folder and mode, whoever asks for it.
const pipelineCache = new Map<string, Promise<FeatureExtractor>>();
// The library's settings hold for the whole process, so two folders must not be loaded at the same time.
const pipelineInitQueue = createWorkQueue();

/** Embeds texts with the fixed model, which is loaded on first use and stays for the life of the process. */
export function createEmbeddingProvider({
  cacheDir: givenCacheDir = getEmbeddingCacheDir(),
  allowRemoteModels,
  acquisitionSignal,
  onAcquisitionProgress,
  loadLibrary,
  acquireModel = acquireModelInIsolatedProcess,
}: EmbeddingProviderOptions = {}) {
  const isAcquiring = allowRemoteModels === true;
  mkdirSync(resolve(givenCacheDir), { recursive: true });
  const cacheDir = realpathSync(givenCacheDir);
  const cacheKey = `${foldCase(cacheDir)}\0${isAcquiring ? 'fixed-remote' : 'offline'}`;

  function getPipeline(): Promise<FeatureExtractor> {
    const known = pipelineCache.get(cacheKey);
    if (known) return known;
    const started = pipelineInitQueue.run('', openPipeline);
    pipelineCache.set(cacheKey, started);
    // The next call tries again.
    started.catch(() => pipelineCache.delete(cacheKey));
    return started;
  }

  async function openPipeline(): Promise<FeatureExtractor> {
    if (isAcquiring) {
      await acquireModel({
        cacheDir,
        model: EMBEDDING_MODEL,
        revision: EMBEDDING_REVISION,
        signal: acquisitionSignal,
        onProgress: onAcquisitionProgress,
      });
    }
    try {
      return await (loadLibrary
        ? openFeatureExtractor({ cacheDir, loadLibrary })
        : openExtractorInThread(cacheDir));
    } catch (error) {
      if (isAcquiring) throw error;
      throw new Error(
        `MiniLM model is not available in the local cache (${cacheDir}). ` +
          `Run the embedding index job once while online to acquire the fixed model. ${errorMessage(error)}`,
        { cause: error },
      );
    }
  }

  async function ready(): Promise<true> {
    await getPipeline();
    return true;
  }

  async function embed(text: unknown): Promise<number[]> {
    const extract = await getPipeline();
    return tensorToVector(await extract(String(text ?? ''), { pooling: 'mean', normalize: true }));
  }

  return Object.freeze({ cacheDir, allowRemoteModels: isAcquiring, ready, embed });
}

/** One name for all spellings of a path on systems that ignore case. */
export function foldCase(path: string): string {
  return process.platform === 'win32' ? path.toLowerCase() : path;
}
