import { expect, test } from 'vitest';
import { AVAILABLE_MODELS } from '../config/constants.js';
import { loadStartupModel } from '../utils/local-models/startup-model.js';
import { summarizeModels } from './model-summary.js';
import type { LocalModel } from './service-types.js';

test.each([
  [{ preferredModel: 'local:kestrel.gguf' }, 'local:kestrel.gguf', 'local'],
  [{ defaultModel: 'grok-3', chatModel: 'o3' }, 'grok-3', 'xai'],
  [{ chatModel: 'o3' }, 'o3', 'openai'],
  [{}, 'claude-sonnet-4-20250514', 'anthropic'],
])('%j shows the model %s of %s', (settings, model, provider) => {
  expect(summarizeModels(settings)).toMatchObject({ model, provider, selectedModels: { preferred: model } });
});

test('a provider without enabled models offers none, one without a choice offers all', () => {
  const { availableModels } = summarizeModels({ enabledModels: { google: [], xai: ['grok-3', 'gone'] } });
  expect(availableModels).toMatchObject({ google: [], xai: ['grok-3'], openai: AVAILABLE_MODELS.openai });
});

test.each([
  { settings: { preferredModel: 'local:owl.gguf', localProcessingModel: 'kestrel' }, loaded: ['owl.gguf'] },
  { settings: { preferredModel: 'gpt-5', lumoraLocalBaseModel: 'KESTREL' }, loaded: ['kestrel-7b.gguf'] },
  { settings: { preferredModel: 'gpt-5' }, loaded: [] },
  { settings: { localProcessingModel: 'deleted.gguf' }, loaded: [] },
])('$settings starts with $loaded in memory', async ({ settings, loaded }) => {
  const calls: string[] = [];
  const models = ['kestrel-7b.gguf', 'owl.gguf'].map((filename): LocalModel => {
    return { filename, name: filename.toUpperCase(), sizeMB: 1, isLoaded: false };
  });
  await loadStartupModel(
    { listModels: async () => models, loadModel: async (filename) => calls.push(filename) },
    settings,
  );
  expect(calls).toEqual(loaded);
});
