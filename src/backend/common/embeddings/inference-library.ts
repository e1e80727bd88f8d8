import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { isRecord } from '#shared/values/unknown-values.js';
import { EMBEDDING_MODEL, EMBEDDING_REVISION, FIXED_REMOTE_ORIGIN } from './embedding-model.js';
import type { ModelFetch } from './restricted-model-fetch.js';

/** Turns a text into the library's own tensor. */
export type FeatureExtractor = (
  text: string,
  options: { pooling: 'mean'; normalize: true },
) => Promise<unknown>;

export type LoadInferenceLibrary = () => Promise<unknown>;

type InferenceLibrary = {
  env: Record<string, unknown>;
  pipeline: (
    task: 'feature-extraction',
    model: string,
    options: { dtype: 'q8'; session_options: { intraOpNumThreads: number } },
  ) => Promise<FeatureExtractor>;
};

// Loaded on first use: it brings a native runtime that most starts of the application can do without for a while.
export const loadInferenceLibrary: LoadInferenceLibrary = () => import('@huggingface/transformers');

/** Loads the fixed model from its cache folder; with a `remoteFetch` it gets the missing files through that. */
export async function openFeatureExtractor(options: {
  cacheDir: string;
  loadLibrary: LoadInferenceLibrary;
  remoteFetch?: ModelFetch;
}): Promise<FeatureExtractor> {
  const { cacheDir, loadLibrary, remoteFetch } = options;
  if (!remoteFetch) requireModelFiles(cacheDir);
  const library = await loadLibrary();
  if (!isInferenceLibrary(library)) {
    throw new Error('The inference library does not offer its settings and its pipeline factory');
  }
  Object.assign(library.env, {
    cacheDir,
    allowLocalModels: true,
    allowRemoteModels: remoteFetch !== undefined,
    remoteHost: `${FIXED_REMOTE_ORIGIN}/`,
    // Given as an option, the library would forget the revision for some of its requests.
    remotePathTemplate: `{model}/resolve/${EMBEDDING_REVISION}/`,
    ...(remoteFetch && { fetch: remoteFetch }),
  });
  return library.pipeline('feature-extraction', EMBEDDING_MODEL, {
    dtype: 'q8',
    // Several threads wait for each other in busy loops: on a machine with other work to do, the same texts took four
    // times as long and ten times the processor time.
    session_options: { intraOpNumThreads: 1 },
  });
}

/**
 * Without a model, every saved turn ends here and need not wait for the library. The library would also remember for
 * the life of the process that a file is missing, when it has long been downloaded.
 */
export function requireModelFiles(cacheDir: string) {
  const isComplete = ['config.json', 'tokenizer_config.json'].every((name) =>
    existsSync(join(cacheDir, EMBEDDING_MODEL, name)),
  );
  if (!isComplete) throw new Error('The files of the model are incomplete.');
}

function isInferenceLibrary(value: unknown): value is InferenceLibrary {
  return isRecord(value) && isRecord(value.env) && typeof value.pipeline === 'function';
}
