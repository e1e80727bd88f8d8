import { cutText } from '#shared/texts/cut-text.js';
import { errorMessage, isRecord } from '#shared/values/unknown-values.js';
import type { ProposedToolCall } from '../model-rounds/model-round.js';

const EXCERPT_LENGTH = 200;

/** Reads the arguments of a tool call where a provider sends them as text, which a model may have left unfinished. */
export function readToolArguments(
  text: string | null | undefined,
): Pick<ProposedToolCall, 'arguments' | 'argsError'> {
  if (!text?.trim()) return { arguments: {} };
  const fail = (reason: string) => ({
    arguments: {},
    argsError: `${reason}: ${cutText(text, EXCERPT_LENGTH)}`,
  });
  try {
    // Some models write null where a tool takes no arguments.
    const parsed: unknown = JSON.parse(text) ?? {};
    return isRecord(parsed) ? { arguments: parsed } : fail('not an object');
  } catch (error) {
    return fail(errorMessage(error) || 'invalid JSON');
  }
}
