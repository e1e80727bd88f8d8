import { isRecord } from '../../../../src/shared/unknown-values.js';
import type { RoundMessage, RoundRequest } from '../model-rounds/model-round.js';
import { MASK, redactPIIMessages, redactPIIText } from './redact-pii.js';

/** What a tool call comes to that would write masks where the user's own words stand. */
export const MASKED_ARGUMENTS =
  'Not run: the arguments hold [EMAIL] or [PERSON]. These stand for what the user keeps from you, and would take the place of the real words. Leave such passages alone, or ask the user to write them.';

export function holdsMask(args: unknown): boolean {
  return MASK.test(JSON.stringify(args) ?? '');
}

/** What a provider may see of a round, where the user wants their data masked: also what tools have found. */
export function maskRound(request: RoundRequest): RoundRequest {
  const { system, messages } = request;
  return {
    ...request,
    system: Array.isArray(system)
      ? system.map((part) => ({ ...part, text: redactPIIText(part.text) }))
      : redactPIIText(system),
    messages: messages.map(maskMessage),
  };
}

function maskMessage(message: RoundMessage): RoundMessage {
  if (!('answer' in message)) return redactPIIMessages([message])[0]!;
  const { remarks, results } = message;
  return {
    ...message,
    results: results.map((outcome) => ({ ...outcome, result: maskTexts(outcome.result) })),
    remarks: redactPIIMessages([{ content: remarks }])[0]!.content,
  };
}

function maskTexts(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(maskTexts);
  if (!isRecord(value)) return redactPIIText(value);
  return Object.fromEntries(Object.entries(value).map(([name, item]) => [name, maskTexts(item)]));
}
