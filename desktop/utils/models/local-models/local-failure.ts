import { cutText } from '#shared/texts/cut-text.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { SKIP_REASONS } from '../model-policy/skip-reasons.js';

const MAX_DETAIL_LENGTH = 200;
const LETTERS_PER_TOKEN = 3;
const OVERFLOW =
  /compress chat history|context shift|context size is too small|exceeds? .{0,99}context|out of (?:context|space)/i;

type LocalFailureClassification = {
  reason: keyof typeof SKIP_REASONS;
  detail: string;
  /** The count of the tokens is one. */
  estimated?: true;
  inputTokens?: number;
  contextSize?: number;
};

/** Whether llama.cpp found no room in the model's window for all that it was given. */
export function isOverflow(error: unknown): boolean {
  return OVERFLOW.test(errorMessage(error));
}

/** Whether the text was too long for the model, which the user can mend, or something else went wrong. */
export function classifyLocalFailure(
  error: unknown,
  prompt?: string,
  status?: { contextSize?: number | null } | null,
): LocalFailureClassification {
  const message = error ? errorMessage(error) : '';
  const detail = cutText(message, MAX_DETAIL_LENGTH);
  if (!isOverflow(error)) return { reason: 'LOCAL_GENERATION_FAILED', detail };
  const contextSize = status?.contextSize;
  return {
    reason: 'INPUT_EXCEEDS_CONTEXT',
    detail,
    estimated: true,
    ...(prompt && { inputTokens: Math.ceil(prompt.length / LETTERS_PER_TOKEN) }),
    ...(Number.isFinite(contextSize) && contextSize! > 0 && { contextSize: contextSize! }),
  };
}
