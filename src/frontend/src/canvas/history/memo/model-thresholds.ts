import { NAMED_PROVIDERS, PROVIDERS, type Provider } from '#shared/models/catalog.js';
import { ownValue } from '#shared/values/unknown-values.js';

export const DEFAULT_CONTEXT_THRESHOLD = 24_000;

/**
 * How many tokens of context a model works well with: 70 % of its window from 500,000 tokens on, 75 % of a smaller
 * one.
 */
export function getThresholdForModel(modelId: unknown): number {
  if (typeof modelId !== 'string') return DEFAULT_CONTEXT_THRESHOLD;
  const providers = NAMED_PROVIDERS.map((id): Provider => PROVIDERS[id]);
  const window =
    providers.map(({ models }) => ownValue(models, modelId)?.window).find(Boolean) ??
    providers
      .flatMap(({ newerWindows = [] }) => newerWindows)
      .find(([pattern]) => pattern.test(modelId))?.[1];
  // In thousands, so that no fraction is left.
  return window ? window * (window < 500 ? 750 : 700) : DEFAULT_CONTEXT_THRESHOLD;
}
