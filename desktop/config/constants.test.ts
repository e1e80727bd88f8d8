import { expect, test } from 'vitest';
import { CLOUD_PROVIDERS } from '#shared/models/catalog.js';
import { AVAILABLE_MODELS, MODEL_CATALOG, MODEL_PRESETS } from './constants.js';
import { getModelPricing } from './model-pricing.js';

test.each(CLOUD_PROVIDERS)('%s: lists, catalogue, presets and prices name the same models', (provider) => {
  const ids = AVAILABLE_MODELS[provider];
  expect(MODEL_CATALOG[provider].map((model) => model.id).sort()).toEqual([...ids].sort());
  for (const preset of Object.values(MODEL_PRESETS)) expect(ids).toContain(preset[provider]);
  expect(ids.filter((id) => !getModelPricing(provider, id))).toEqual([]);
});
