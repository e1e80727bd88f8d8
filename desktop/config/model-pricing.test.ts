import { expect, test } from 'vitest';
import { type BilledCounts, computeCost, getModelPricing, snapshotPricing } from './model-pricing.js';

type Case = [provider: string, model: string, counts: BilledCounts, tier: string, cost: number];

test.each<Case>([
  ['google', 'gemini-2.5-pro', { inputTokens: 200_000 }, 'base', 0.25],
  ['google', 'gemini-2.5-pro', { inputTokens: 250_000, outputTokens: 1000 }, 'above-200k', 0.64],
  ['google', 'gemini-2.5-flash', { inputTokens: 900_000 }, 'base', 0.27],
  ['openai', 'gpt-6-astra', { inputTokens: 250_000 }, 'base', 2.5],
  ['openai', 'gpt-6-astra', { inputTokens: 300_000, outputTokens: 4000 }, 'above-272k', 6.3],
  ['openai', 'gpt-6-astra', { cacheReadTokens: 200_000, cacheWriteTokens: 100_000 }, 'above-272k', 2.9],
  ['openai', 'gpt-5.4-pro', { inputTokens: 300_000 }, 'above-272k', 18],
  ['openai', 'gpt-5.4-mini', { inputTokens: 300_000 }, 'base', 0.225],
  ['xai', 'grok-4.6', { inputTokens: 250_000, outputTokens: 1000 }, 'above-200k', 1.012],
  [
    'anthropic',
    'claude-sonnet-4-6',
    { inputTokens: 10_000, outputTokens: 2000, cacheReadTokens: 100_000, cacheWriteTokens: 20_000 },
    'base',
    0.21,
  ],
  ['twitter', 'search-recent', { resourceCount: 20 }, 'base', 0.1],
  ['twitter', 'search-recent', { resourceCount: 0 }, 'base', 0],
  ['tavily', 'search-advanced', {}, 'base', 0],
  // Each keyword research asks for both reports.
  ['semrush', 'phrase_fullsearch', {}, 'base', 0],
  ['semrush', 'phrase_related', {}, 'base', 0],
  ['local', 'any-model.gguf', { inputTokens: 1000 }, 'base', 0],
])('%s %s %j costs its %s price', (provider, model, counts, tier, cost) => {
  const { inputTokens = 0, cacheReadTokens = 0, cacheWriteTokens = 0 } = counts;
  const prices = snapshotPricing(provider, model, inputTokens + cacheReadTokens + cacheWriteTokens);
  expect(prices?.tier).toBe(tier);
  expect(computeCost(counts, prices)).toBeCloseTo(cost, 10);
});

test.each([
  ['openai', 'gpt-7'],
  ['openai', 'GPT-5.5'],
  ['nobody', 'gpt-5.5'],
  ['local', ''],
  ['openai', 'constructor'],
  ['__proto__', 'toString'],
])('%s %s has no price', (provider, model) => {
  expect(getModelPricing(provider, model)).toBeNull();
  expect(computeCost({ inputTokens: 1000 }, snapshotPricing(provider, model))).toBe(0);
});
