import type {
  OverlayAssistantMessage,
  OverlayConversationAnswer,
  OverlayToolCall,
} from '../../../../../shared/lumora-chat.js';
import { getJson } from '../../../lib/api.js';

const LOOK_EVERY_MS = 1000;
const MOST_LOOKS = 30;

export function conversationPath(id: string): string {
  return `/api/lumora-global/conversations/${encodeURIComponent(id)}`;
}

/**
 * What became of tools whose reply broke off: the server lets them end, and keeps how they did. A tool of which that is
 * not to be learnt comes back as it was.
 */
export async function settleTools(
  conversationId: string,
  calls: OverlayToolCall[],
): Promise<OverlayToolCall[]> {
  let known = calls;
  for (let look = 0; look < MOST_LOOKS && known.some(({ status }) => status === 'pending'); look++) {
    await new Promise((resolve) => setTimeout(resolve, LOOK_EVERY_MS));
    const answer = await getJson<OverlayConversationAnswer>(conversationPath(conversationId)).catch(
      () => null,
    );
    if (!answer) break;
    const kept = answer.conversation.messages.flatMap((message) =>
      message.role === 'assistant' ? message.toolCalls : [],
    );
    known = known.map((call) => kept.find(({ id }) => id === call.id) ?? call);
  }
  return known;
}

/**
 * What the server keeps of a reply that the user has stopped: a sentence only shows once it is found to be sound, so more
 * may have been written than has come. Null when nothing had.
 */
export async function readStoppedReply(conversationId: string): Promise<OverlayAssistantMessage | null> {
  await new Promise((resolve) => setTimeout(resolve, LOOK_EVERY_MS));
  const answer = await getJson<OverlayConversationAnswer>(conversationPath(conversationId)).catch(() => null);
  const last = answer?.conversation.messages.at(-1);
  return last?.role === 'assistant' ? last : null;
}
