import { existsSync } from 'node:fs';
import { Worker } from 'node:worker_threads';
import { getScriptPath } from '#base/processes/script-path.js';
import {
  type FeatureExtractor,
  loadInferenceLibrary,
  openFeatureExtractor,
  requireModelFiles,
} from './inference-library.js';

/** Without a text, the model is only loaded. */
export type EmbeddingCall = { cacheDir: string; text?: string };
export type EmbeddingAnswer = { vector?: number[]; error?: string };

type Thread = ReturnType<typeof startThread>;

let thread: Thread | undefined;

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
  const call = (text?: string) => {
    thread ??= startThread(scriptPath);
    return thread.run({ cacheDir, text });
  };
  await call();
  // A thread that ended takes the model along; the next one loads it with the first text.
  return (text) => call(text);
}

function startThread(scriptPath: string) {
  const worker = new Worker(scriptPath);
  const waiting: { resolve: (vector?: number[]) => void; reject: (error: unknown) => void }[] = [];

  worker.on('message', ({ vector, error }: EmbeddingAnswer) => {
    const call = waiting.shift();
    if (error === undefined) call?.resolve(vector);
    else call?.reject(new Error(error));
    // An idle thread must not keep the process alive.
    if (waiting.length === 0) worker.unref();
  });
  worker.on('error', fail);
  worker.on('exit', () => fail(new Error('The thread of the embedding model ended early')));

  function run(call: EmbeddingCall): Promise<number[] | undefined> {
    worker.ref();
    return new Promise((resolve, reject) => {
      waiting.push({ resolve, reject });
      worker.postMessage(call);
    });
  }

  function fail(error: unknown) {
    if (thread === started) thread = undefined;
    for (const { reject } of waiting.splice(0)) reject(error);
  }

  const started = { run };
  return started;
}
