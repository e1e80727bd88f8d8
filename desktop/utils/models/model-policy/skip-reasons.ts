/*
 * Turns a skip code and its optional details into a message for people, while code and details
 * stay available as fields.
 */
import { ownValue } from '#shared/values/unknown-values.js';

/** Why background work did not run on the local model. */
export const SKIP_REASONS = {
  NO_LOCAL_MODEL_DOWNLOADED: 'No local model has been downloaded',
  NO_LOCAL_MODEL_LOADED: 'No local model is loaded',
  INPUT_EXCEEDS_CONTEXT: 'Input is larger than the local context window',
  LOCAL_GENERATION_FAILED: 'The local model failed to generate',
  EMPTY_OUTPUT: 'The local model returned nothing usable',
} as const;

type SkipDetail = { detail?: string; inputTokens?: number; contextSize?: number };

export function describeSkip(code: string, detail: SkipDetail = {}) {
  // An unknown code still gets a message, and an inherited name such as `constructor` counts as
  // unknown.
  const text = ownValue(SKIP_REASONS, code) ?? 'Skipped';
  return { reason: code, message: text + explain(code, detail), ...detail };
}

function explain(code: string, { detail, inputTokens, contextSize }: SkipDetail): string {
  // Both numbers are needed; otherwise the free-text detail is used, if there is one.
  if (code === 'INPUT_EXCEEDS_CONTEXT' && isCount(inputTokens) && isCount(contextSize)) {
    return `: input was ${inputTokens.toLocaleString('en-US')} tokens, window is ${contextSize.toLocaleString('en-US')}`;
  }
  return detail ? `: ${detail}` : '';
}

function isCount(value: number | undefined): value is number {
  // Zero is a valid count, but NaN and infinity are not.
  return Number.isFinite(value);
}
