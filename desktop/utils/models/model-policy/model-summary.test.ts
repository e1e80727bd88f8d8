import { expect, test } from 'vitest';
import { AVAILABLE_MODELS } from '../../../config/constants.js';
import { summarizeModels } from './model-summary.js';

test.each([
  [{ preferredModel: 'local:kestrel.gguf' }, 'local:kestrel.gguf', 'local'],
  [{ defaultModel: 'grok-3', chatModel: 'o3' }, 'grok-3', 'xai'],
  [{ chatModel: 'o3' }, 'o3', 'openai'],
  [{}, 'claude-sonnet-5', 'anthropic'],
  [{ chatModel: 'claude-sonnet-4-6', openaiApiKey: 'k', openaiModel: 'gpt-5.4' }, 'gpt-5.4', 'openai'],
  [
    { preferredModel: 'claude-opus-5', openaiApiKey: 'k', openaiModel: 'gpt-5.4' },
    'claude-opus-5',
    'anthropic',
  ],
])('%j shows the model %s of %s', (settings, model, provider) => {
  expect(summarizeModels(settings)).toMatchObject({ model, provider, selectedModels: { preferred: model } });
});

test('a provider without enabled models offers none, one without a choice offers all', () => {
  const { availableModels } = summarizeModels({ enabledModels: { google: [], xai: ['grok-3', 'gone'] } });
  expect(availableModels).toMatchObject({ google: [], xai: ['grok-3'], openai: AVAILABLE_MODELS.openai });
});
