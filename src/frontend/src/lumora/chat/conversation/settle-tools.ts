import { getJson } from '#lib/server/api.js';
import { wait } from '#lib/work/wait.js';
import type {
  OverlayAssistantMessage,
  OverlayConversationAnswer,
  OverlayToolCall,
} from '#shared/lumora/lumora-chat.js';

const LOOK_EVERY_MS = 1000;
const MOST_LOOKS = 30;

/** It ends as soon as the model's line is closed. */
const LOOK_FOR_STOPPED_MS = 100;
const LOOKS_FOR_STOPPED = 15;

export const CONVERSATIONS_PATH = '/api/lumora-global/conversations';

export function conversationPath(id: string): string {
  return `${CONVERSATIONS_PATH}/${encodeURIComponent(id)}`;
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
    await wait(LOOK_EVERY_MS);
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
export async function readStoppedReply(
  conversationId: string,
  turnId: string | undefined,
): Promise<OverlayAssistantMessage | null> {
  for (let look = 0; look < LOOKS_FOR_STOPPED; look++) {
    await wait(LOOK_FOR_STOPPED_MS);
    const answer = await getJson<OverlayConversationAnswer>(conversationPath(conversationId)).catch(
      () => null,
    );
    for (const message of answer?.conversation.messages ?? []) {
      if (message.role === 'assistant' && message.turnId === turnId && message.stopped) return message;
    }
  }
  return null;
}
