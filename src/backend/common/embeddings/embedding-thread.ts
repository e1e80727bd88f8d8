import { existsSync } from 'node:fs';
import { getScriptPath } from '#base/processes/script-path.js';
import { startThread } from '#base/processes/worker-calls.js';
import type { EmbeddingFunctions } from './embedding-worker.js';
import {
  type FeatureExtractor,
  loadInferenceLibrary,
  openFeatureExtractor,
  requireModelFiles,
} from './inference-library.js';

let thread: ReturnType<typeof startThread<EmbeddingFunctions>> | undefined;

/**
 * Loads the fixed model in the one thread that embeds for the whole process: a text takes some 10 ms, during which this
 * thread could answer nobody. Where the build has left no script for it, as in tests, this thread does the work.
 */
export async function openExtractorInThread(
  cacheDir: string,
  { scriptPath = getScriptPath('embedding-worker.js', import.meta.dirname) } = {},
): Promise<FeatureExtractor> {
  requireModelFiles(cacheDir);
  if (!existsSync(scriptPath)) {
    return openFeatureExtractor({ cacheDir, loadLibrary: loadInferenceLibrary });
  }
  await getThread(scriptPath).call('load', cacheDir);
  // A thread that ended takes the model along; the next one loads it with the first text.
  return (text) => getThread(scriptPath).call('embed', cacheDir, text);
}

function getThread(scriptPath: string) {
  const onEnd = () => {
    thread = undefined;
  };
  thread ??= startThread<EmbeddingFunctions>(scriptPath, { onEnd });
  return thread;
}
