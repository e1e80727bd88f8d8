/*
 * Tests the embedding provider together with the real acquisition code, on temporary folders and
 * with a fake hub in place of the network. The first two tests take a provider that may not
 * download from failure to success by filling its folder in between. The last one replaces library
 * and download by counters, to show which providers share a loaded model.
 */
import { mkdir, mkdtemp, rm, symlink, truncate, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { runEmbeddingAcquisition } from './embedding-acquisition.js';
import { EMBEDDING_MODEL, EMBEDDING_REVISION, MAX_MODEL_CACHE_BYTES } from './embedding-model.js';
import { createEmbeddingProvider } from './embedding-provider.js';
import { loadInferenceLibrary } from './inference-library.js';
import { createFakeHub, tinyModelFiles } from './tiny-model.js';

const folders: string[] = [];
afterAll(() => Promise.all(folders.map((folder) => rm(folder, { recursive: true }))));

async function newFolder() {
  const folder = await mkdtemp(join(tmpdir(), 'embeddings-'));
  folders.push(folder);
  return folder;
}

async function putModelFile(cacheDir: string, name: string) {
  const path = join(cacheDir, EMBEDDING_MODEL, name);
  await mkdir(dirname(path), { recursive: true });
  await writeFile(path, tinyModelFiles[name]!);
}

/**
 * Acquisition refuses any other pair before it touches the folder.
 */
const model = { model: EMBEDDING_MODEL, revision: EMBEDDING_REVISION };

// First, because the inference library keeps what it learns here for the life of the process.
test('a model whose download broke off loads once the rest has come', async () => {
  const cacheDir = await newFolder();
  await putModelFile(cacheDir, 'config.json');
  // So many halves that nothing more would fit.
  const half = join(cacheDir, EMBEDDING_MODEL, 'model.onnx.tmp.4242.r7dr19');
  await writeFile(half, '');
  // Sets the size without writing the content. At the full cache limit this file would leave an
  // allowance of 0 bytes for the download, so acquisition has to remove it before it measures.
  await truncate(half, MAX_MODEL_CACHE_BYTES);
  const offline = createEmbeddingProvider({ cacheDir });
  await expect(offline.ready()).rejects.toThrow('incomplete');
  await runEmbeddingAcquisition({ cacheDir, ...model, baseFetch: createFakeHub() });
  // The same provider succeeds now, because a failed load is dropped from the shared map and the
  // next call starts anew.
  expect(await offline.ready()).toBe(true);
});

test('a model that was acquired once embeds texts without the network', async () => {
  const cacheDir = await newFolder();
  const loadLibrary = vi.fn(loadInferenceLibrary);
  const offline = createEmbeddingProvider({ cacheDir, loadLibrary });
  await expect(offline.ready()).rejects.toThrow(
    `MiniLM model is not available in the local cache (${cacheDir}). Run the embedding index job once`,
  );
  // Half a second that the user's first turn need not wait.
  expect(loadLibrary).not.toHaveBeenCalled();

  const requests: string[] = [];
  const ownFetch = globalThis.fetch;
  const size = await runEmbeddingAcquisition({ cacheDir, ...model, baseFetch: createFakeHub(requests) });
  // The exact sum of the model's files, so no unfinished part or other extra may be left in the
  // folder.
  expect(size.bytes).toBe(Object.values(tinyModelFiles).reduce((sum, file) => sum + file.length, 0));
  expect(globalThis.fetch).toBe(ownFetch);

  // Taken after the download; embedding must not add to it.
  const requestCount = requests.length;
  const [garden, gardens, tea] = await Promise.all(['Garden', 'gardens', 'tea'].map(offline.embed));
  expect(garden).toHaveLength(384);
  expect(garden).toEqual(gardens);
  expect(garden).not.toEqual(tea);
  expect(requests).toHaveLength(requestCount);
});

test('providers of one folder share a model, but not those that may download with those that may not', async () => {
  const cacheDir = await newFolder();
  const link = join(await newFolder(), 'link');
  // The provider resolves its folder to the real path, so the link and its target come to the same
  // key.
  await symlink(cacheDir, link);
  for (const name of ['config.json', 'tokenizer_config.json']) await putModelFile(cacheDir, name);
  // 1 and 383 zeros make the 384 numbers of a vector, with length 1.
  const vector = [1, ...Array(383).fill(0)];
  const pipeline = vi.fn(async () => async () => ({ tolist: () => [vector] }));
  const loadLibrary = async () => ({ env: {}, pipeline });
  const acquireModel = vi.fn(async () => {});
  // Two spellings of the folder times two modes make four providers, but only two keys.
  const providers = [cacheDir, link].flatMap((folder) =>
    [true, false].map((allowRemoteModels) =>
      createEmbeddingProvider({ cacheDir: folder, allowRemoteModels, loadLibrary, acquireModel }),
    ),
  );
  // All four ask at once. The pending load is stored before anything is awaited, so the second
  // provider of a key joins the first one's load.
  expect(await Promise.all(providers.map(({ embed }) => embed('text')))).toEqual(Array(4).fill(vector));
  expect(pipeline).toHaveBeenCalledTimes(2);
  // Of the two loads, only the one that may download acquires the model.
  expect(acquireModel).toHaveBeenCalledTimes(1);
});
