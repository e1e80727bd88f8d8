import type { CloudProvider } from '../../../src/shared/models/catalog.js';
import { isAlwaysThinkingModel } from '../../utils/chat/anthropic-helpers.js';
import type { ChatMessage } from '../../utils/chat/chat-messages.js';
import { joinSystem } from '../../utils/model-rounds/conversation.js';
import type { RoundRequest, SystemPart } from '../../utils/model-rounds/model-round.js';

// What the routes in which Lumora speaks ask of every cloud model alike.

const MAX_OUTPUT_TOKENS = 16_384;
const MAX_OUTPUT_TOKENS_WITH_THINKING = 64_000;

/** Thoughts that cannot be turned off take their part of the limit, and would leave too little for the answer. */
export function chooseOutputLimit(model: string): number {
  return isAlwaysThinkingModel(model) ? MAX_OUTPUT_TOKENS_WITH_THINKING : MAX_OUTPUT_TOKENS;
}

/** Gemini reads the system text as the first message; the others have a place of its own for it. */
export function placeSystemText(
  provider: CloudProvider,
  { system, messages }: { system: string | SystemPart[]; messages: ChatMessage[] },
): Pick<RoundRequest, 'system' | 'messages'> {
  if (provider !== 'google') return { system, messages };
  return { messages: [{ role: 'system', content: joinSystem(system) }, ...messages] };
}
