import type { CloudProvider } from '#shared/models/catalog.js';
import type { ChatMessage } from '../../utils/models/chat/chat-messages.js';
import { joinSystem } from '../../utils/models/model-rounds/conversation.js';
import type { RoundRequest, SystemPart } from '../../utils/models/model-rounds/model-round.js';

// What the routes in which Lumora speaks ask of every cloud model alike.

/** Gemini reads the system text as the first message; the others have a place of its own for it. */
export function placeSystemText(
  provider: CloudProvider,
  { system, messages }: { system: string | SystemPart[]; messages: ChatMessage[] },
): Pick<RoundRequest, 'system' | 'messages'> {
  if (provider !== 'google') return { system, messages };
  return { messages: [{ role: 'system', content: joinSystem(system) }, ...messages] };
}
