import { ownValue } from '../values/unknown-values.js';
import { CLOUD_PROVIDERS, findCloudProvider, PROVIDERS } from './catalog.js';
import type { ModelFacts } from './providers/model-facts.js';

/**
 * Who answers for a model on a day such as 2027-01-14: the model itself, or its successor once its provider has ended it. Some end
 * earlier than foreseen, or unforeseen: `heirs` names who answers for them.
 */
export function findServingModel(
  modelId: string,
  today: string,
  heirs?: ReadonlyMap<string, string>,
): string {
  const { successor, endsOn } = findEnd(modelId);
  const hasEnded = successor && (endsOn ?? '') <= today;
  const heir = heirs?.get(modelId) ?? (hasEnded ? successor : undefined);
  return heir ? findServingModel(heir, today, heirs) : modelId;
}

/** What is known of a model's end; both are missing where none is in sight. */
export function findEnd(modelId: string): Pick<ModelFacts, 'endsOn' | 'successor'> {
  const facts = findFacts(modelId);
  return (facts?.successor ? facts : findFacts(toPlainId(modelId))) ?? {};
}

/** Who has answered, where the provider names it: it may let another model answer than the one that was asked. */
export function findAnswerer(asked: string, named: string | null | undefined): string {
  const provider = findCloudProvider(asked);
  // Servers on this computer call their models what they like.
  if (!provider || !named || findCloudProvider(named) !== provider) return asked;
  if (toPlainId(named) === toPlainId(asked)) return asked;
  // Under its plain id it has a price.
  return findFacts(named) ? named : toPlainId(named);
}

/** `gpt-4o-2024-08-06` is GPT-4o of a certain day, and `claude-opus-4-8-1m` Claude Opus 4.8 with a large context window. */
export function toPlainId(modelId: string): string {
  return modelId.replace(/-(1m|latest|\d{3,8}|(\d{4}-)?\d\d-\d\d)$/, '');
}

export function findFacts(modelId: string): ModelFacts | undefined {
  // Models that draw may be called like no other of their provider, such as `dall-e-3`.
  const facts = CLOUD_PROVIDERS.map((id) => ownValue<ModelFacts>(PROVIDERS[id].models, modelId));
  return facts.find(Boolean);
}
