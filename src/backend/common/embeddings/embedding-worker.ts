import { parentPort } from 'node:worker_threads';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { EmbeddingAnswer, EmbeddingCall } from './embedding-thread.js';
import { tensorToVector } from './embedding-vector.js';
import { type FeatureExtractor, loadInferenceLibrary, openFeatureExtractor } from './inference-library.js';

// The thread that embeds all texts of the process, so that requests are answered meanwhile.

const extractors = new Map<string, Promise<FeatureExtractor>>();
let lastCall = Promise.resolve();

// The answers have to come in the order of the calls.
parentPort!.on('message', (call: EmbeddingCall) => {
  lastCall = lastCall.then(async () => parentPort!.postMessage(await answer(call)));
});

async function answer({ cacheDir, text }: EmbeddingCall): Promise<EmbeddingAnswer> {
  try {
    const extract = await getExtractor(cacheDir);
    if (text === undefined) return {};
    return { vector: tensorToVector(await extract(text, { pooling: 'mean', normalize: true })) };
  } catch (error) {
    return { error: errorMessage(error) };
  }
}

function getExtractor(cacheDir: string): Promise<FeatureExtractor> {
  const known = extractors.get(cacheDir);
  if (known) return known;
  const started = openFeatureExtractor({ cacheDir, loadLibrary: loadInferenceLibrary });
  extractors.set(cacheDir, started);
  started.catch(() => extractors.delete(cacheDir));
  return started;
}
