import { expect, test } from 'vitest';
import { CLOUD_PROVIDERS, PROVIDERS } from '#shared/models/catalog.js';
import type { ModelFacts } from '#shared/models/providers/model-facts.js';
import { findServingModel } from '#shared/models/serving-model.js';
import { AVAILABLE_MODELS, MODEL_CATALOG, MODEL_PRESETS } from './constants.js';
import { getModelPricing } from './model-pricing.js';

test.each(CLOUD_PROVIDERS)('%s: lists, catalogue, presets and prices name the same models', (provider) => {
  const ids = AVAILABLE_MODELS[provider];
  expect(MODEL_CATALOG[provider].map((model) => model.id).sort()).toEqual([...ids].sort());
  for (const preset of Object.values(MODEL_PRESETS)) expect(ids).toContain(preset[provider]);
  expect(ids.filter((id) => !getModelPricing(provider, id))).toEqual([]);
});

test.each(CLOUD_PROVIDERS)('%s: who ends has a successor that lasts and has a price', (provider) => {
  const models: Record<string, ModelFacts> = PROVIDERS[provider].models;
  for (const [id, { endsOn, successor }] of Object.entries(models)) {
    expect(endsOn !== undefined, id).toBe(successor !== undefined);
    const serving = models[findServingModel(id, '2999-12-31')];
    expect(serving?.endsOn, id).toBeUndefined();
    if (successor) expect(serving?.price, id).toBeDefined();
  }
});
