import { findModelRules, type ModelId } from '#shared/models/find-model-rules.js';
import { OPENAI } from '#shared/models/providers/openai.js';

/** Models that Chat Completions answers with nothing or refuses tools for. */
export const RESPONSES_API_MODELS: readonly string[] = Object.keys(OPENAI.models).filter(isResponsesApiModel);

/** Such a model refuses a temperature. */
export function isReasoningModel(model: ModelId): boolean {
  return findModelRules(model, 'openai').refusesTemperature === true;
}

export function usesMaxCompletionTokens(model: ModelId): boolean {
  return isReasoningModel(model);
}

/** Reasoning models refuse a request that carries `max_tokens`. */
export function supportsMaxTokensParam(model: ModelId): boolean {
  return !isReasoningModel(model);
}

export function isResponsesApiModel(model: ModelId): boolean {
  return findModelRules(model).chatCompletions !== undefined;
}
