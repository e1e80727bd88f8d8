type AnthropicCall = {
  /** The id to send. */
  apiModel: string;
  /** Goes with the request as its per-call options, present or not. */
  requestOptions?: { headers: { 'anthropic-beta': string } };
  wants1M: boolean;
  contextVariant: '1m' | 'standard';
};

const ONE_M_SUFFIX_RE = /^claude-opus-4-\d+-1m$/;
const ONE_M_BETA_HEADER = 'context-1m-2025-08-07';

/** Models with a strict safety classifier, whose declined requests another one may serve within the same call. */
const FALLBACK_MODEL_RE = /^claude-(fable|mythos)/;
const FALLBACK_BETA_HEADER = 'server-side-fallback-2026-06-01';
const FALLBACK_MODEL = 'claude-opus-4-8';

const ALWAYS_THINKING_MODEL_RE = /^claude-(fable|mythos)-/;
const ADAPTIVE_THINKING_MODEL_RE =
  /^claude-(fable|mythos)-|^claude-sonnet-5\b|^claude-opus-5\b|^claude-opus-4-(6|7|8)\b|^claude-sonnet-4-6\b/;
const EFFORT_MODEL_RE = /^claude-(fable|mythos)-|^claude-opus-5\b|^claude-opus-4-(7|8)\b|^claude-sonnet-5\b/;
const EXPLICIT_THINKING_OFF_MODEL_RE = /^claude-sonnet-5\b|^claude-opus-5\b/;

type ModelId = string | null | undefined;

/** The provider knows a "-1m" model only by its base id; the large context window is asked for in a header. */
export function resolveAnthropicCall(model: string): AnthropicCall {
  if (!ONE_M_SUFFIX_RE.test(model)) return { apiModel: model, wants1M: false, contextVariant: 'standard' };
  return {
    apiModel: model.slice(0, -'-1m'.length),
    requestOptions: { headers: { 'anthropic-beta': ONE_M_BETA_HEADER } },
    wants1M: true,
    contextVariant: '1m',
  };
}

/** The same, with `fallbacks` for the body where the model has such. None of these has a "-1m" form. */
export function resolveAnthropicCallWithFallback(
  model: string,
): AnthropicCall & { fallbacks?: { model: string }[] } {
  const call = resolveAnthropicCall(model);
  if (!FALLBACK_MODEL_RE.test(model)) return call;
  return {
    ...call,
    requestOptions: { headers: { 'anthropic-beta': FALLBACK_BETA_HEADER } },
    fallbacks: [{ model: FALLBACK_MODEL }],
  };
}

/** Such a model refuses an explicit thinking-off, and its thinking uses up part of the output limit. */
export function isAlwaysThinkingModel(model: ModelId): boolean {
  return ALWAYS_THINKING_MODEL_RE.test(model ?? '');
}

/** A forced tool choice is taken only from a request without thinking. */
export function supportsForcedToolUse(model: ModelId): boolean {
  return !isAlwaysThinkingModel(model);
}

export function supportsAdaptiveThinking(model: ModelId): boolean {
  return ADAPTIVE_THINKING_MODEL_RE.test(model ?? '');
}

export function supportsEffortParam(model: ModelId): boolean {
  return EFFORT_MODEL_RE.test(model ?? '');
}

/** Such a model thinks, at the user's cost, unless the request says `thinking: { type: 'disabled' }`. */
export function needsExplicitThinkingDisabled(model: ModelId): boolean {
  return EXPLICIT_THINKING_OFF_MODEL_RE.test(model ?? '');
}
