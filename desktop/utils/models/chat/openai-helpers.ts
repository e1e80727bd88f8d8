/** Models, with their "-" variants, that Chat Completions answers with nothing or refuses tools for. */
export const RESPONSES_API_MODELS: readonly string[] = ['gpt-5.4-pro', 'gpt-5.6', 'gpt-6'];

/** Generation 5 and later. */
const REASONING_MODEL_RE = /^gpt-(?:[5-9]|[1-9]\d)/;

type ModelId = string | null | undefined;

export function isReasoningModel(model: ModelId): boolean {
  return REASONING_MODEL_RE.test(model ?? '');
}

export function usesMaxCompletionTokens(model: ModelId): boolean {
  return isReasoningModel(model);
}

/** Reasoning models refuse a request that carries `max_tokens`. */
export function supportsMaxTokensParam(model: ModelId): boolean {
  return !isReasoningModel(model);
}

export function isResponsesApiModel(model: ModelId): boolean {
  return RESPONSES_API_MODELS.some((entry) => model === entry || model?.startsWith(`${entry}-`));
}
