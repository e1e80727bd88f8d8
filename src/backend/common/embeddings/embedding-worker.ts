/*
 * Answers the calls `load` and `embed` from another thread, with one extractor per cache folder
 * that both share. An `embed` without an earlier `load` opens the model itself.
 */
import { answerCalls } from '#base/processes/worker-calls.js';
import { tensorToVector } from './embedding-vector.js';
import { type FeatureExtractor, loadInferenceLibrary, openFeatureExtractor } from './inference-library.js';

// The thread that embeds all texts of the process, so that requests are answered meanwhile.

export type EmbeddingFunctions = typeof embeddingFunctions;

/**
 * Holds promises, not finished extractors, so that calls arriving during a load wait for that one
 * instead of starting another.
 */
const extractors = new Map<string, Promise<FeatureExtractor>>();

const embeddingFunctions = {
  async load(cacheDir: string): Promise<void> {
    await getExtractor(cacheDir);
  },
  async embed(cacheDir: string, text: string): Promise<number[]> {
    const extract = await getExtractor(cacheDir);
    return tensorToVector(await extract(text, { pooling: 'mean', normalize: true }));
  },
};

answerCalls(embeddingFunctions);

function getExtractor(cacheDir: string): Promise<FeatureExtractor> {
  const known = extractors.get(cacheDir);
  if (known) return known;
  const started = openFeatureExtractor({ cacheDir, loadLibrary: loadInferenceLibrary });
  extractors.set(cacheDir, started);
  // A failed load is forgotten, so the next call tries again; those already waiting still get the
  // error.
  started.catch(() => extractors.delete(cacheDir));
  return started;
}
