/*
 * Copies a streamed turn with its system prompt and messages masked, and wraps its special-tool
 * callback so that a call whose arguments carry a mask is answered with an error and never reaches
 * the real callback.
 */
import { MASK, redactPIIMessages, redactPIIText } from '../redaction/redact-pii.js';
import type { StreamTurnOptions } from './turn-types.js';

const MASKED_ARGUMENTS =
  'Not run: the arguments hold [EMAIL] or [PERSON]. These stand for what the user keeps from you, and would take the place of the real words. Leave such passages alone, or ask the user to write them.';

/** The turn as a provider may see it, where the user wants their data masked. */
export function maskTurn(turn: StreamTurnOptions): StreamTurnOptions {
  return {
    ...turn,
    systemPrompt: redactPIIText(turn.systemPrompt),
    messages: redactPIIMessages(turn.messages),
    async onSpecialTool(name, args) {
      if (MASK.test(JSON.stringify(args))) return { resultText: MASKED_ARGUMENTS, isError: true };
      // Null also when the turn has no such callback.
      return (await turn.onSpecialTool?.(name, args)) ?? null;
    },
  };
}
