import { ownValue } from '../values/unknown-values.js';
import { findCloudProvider, PROVIDERS } from './catalog.js';
import type { ModelFacts } from './providers/model-facts.js';

/**
 * Who answers for a model on a day such as 2027-01-14: the model itself, or its successor once its provider has ended it. Some end
 * earlier than foreseen, as `gone` tells.
 */
export function findServingModel(modelId: string, today: string, gone?: ReadonlySet<string>): string {
  const { successor, endsOn } = findFacts(modelId);
  const isServing = !successor || (!gone?.has(modelId) && (endsOn ?? '') > today);
  return isServing ? modelId : findServingModel(successor, today, gone);
}

export function hasSuccessor(modelId: string): boolean {
  return findFacts(modelId).successor !== undefined;
}

function findFacts(modelId: string): ModelFacts {
  const provider = findCloudProvider(modelId);
  return (provider && ownValue<ModelFacts>(PROVIDERS[provider].models, modelId)) ?? {};
}
