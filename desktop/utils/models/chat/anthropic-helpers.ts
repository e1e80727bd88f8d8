import { findModelRules, type ModelId } from '#shared/models/find-model-rules.js';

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

const FALLBACK_BETA_HEADER = 'server-side-fallback-2026-06-01';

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
  const { refusedGoTo } = findModelRules(model);
  if (!refusedGoTo) return call;
  return {
    ...call,
    requestOptions: { headers: { 'anthropic-beta': FALLBACK_BETA_HEADER } },
    fallbacks: [{ model: refusedGoTo }],
  };
}

/** Such a model refuses an explicit thinking-off, and its thinking uses up part of the output limit. */
export function isAlwaysThinkingModel(model: ModelId): boolean {
  return findThinking(model) === 'always';
}

/** A forced tool choice is taken only from a request without thinking. */
export function supportsForcedToolUse(model: ModelId): boolean {
  return !findModelRules(model).refusesForcedCalls;
}

export function supportsAdaptiveThinking(model: ModelId): boolean {
  return findThinking(model) !== undefined;
}

export function supportsEffortParam(model: ModelId): boolean {
  return findModelRules(model).takesEffort === true;
}

/** Such a model thinks, at the user's cost, unless the request says `thinking: { type: 'disabled' }`. */
export function needsExplicitThinkingDisabled(model: ModelId): boolean {
  return findThinking(model) === 'unless-told';
}

function findThinking(model: ModelId) {
  return findModelRules(model, 'anthropic').thinks;
}
