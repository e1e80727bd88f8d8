import { expect, test } from 'vitest';
import type { DownloadedModel } from './local-inference-types.js';
import { loadStartupModel } from './startup-model.js';

test.each([
  { settings: { preferredModel: 'local:owl.gguf', localProcessingModel: 'kestrel' }, loaded: ['owl.gguf'] },
  { settings: { preferredModel: 'gpt-5', lumoraLocalBaseModel: 'KESTREL' }, loaded: ['kestrel-7b.gguf'] },
  { settings: { preferredModel: 'gpt-5' }, loaded: [] },
  { settings: { localProcessingModel: 'deleted.gguf' }, loaded: [] },
])('$settings starts with $loaded in memory', async ({ settings, loaded }) => {
  const calls: string[] = [];
  const models = ['barn-owl.gguf', 'kestrel-7b.gguf', 'owl.gguf'].map((filename) => {
    return { filename, name: filename.toUpperCase() } as DownloadedModel;
  });
  await loadStartupModel(
    {
      listModels: async () => models,
      async loadModel(filename) {
        calls.push(filename);
        return { filename, gpuLayers: 0, sizeMB: 1, trainContextSize: null };
      },
    },
    settings,
  );
  expect(calls).toEqual(loaded);
});
