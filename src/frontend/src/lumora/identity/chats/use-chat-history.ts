import type { OverlayConversationsAnswer } from '../../../../../shared/lumora-chat.js';
import { sendJson } from '../../../lib/api.js';
import { useAnswer } from '../../../lib/use-answer.js';
import { raise } from '../../../lib/window-events.js';
import { keepActiveConversation } from '../../chat/conversation/active-conversation.js';
import { startNewConversation, useConversation } from '../../chat/conversation/lumora-conversation.js';

export const CONVERSATIONS_PATH = '/api/lumora-global/conversations';

/** Asks for the list each time it is shown. */
export function useChatHistory(isShown: boolean) {
  const { data, error, reload } = useAnswer<OverlayConversationsAnswer>(CONVERSATIONS_PATH, {
    isPaused: !isShown,
  });

  async function remove(id: string): Promise<void> {
    await sendJson('DELETE', `${CONVERSATIONS_PATH}/${encodeURIComponent(id)}`).finally(reload);
    // In the panel it would look as if Lumora still knew of it.
    if (useConversation.getState().conversationId === id) startNewConversation();
  }

  return {
    conversations: data?.conversations ?? null,
    error,
    reload,
    onOpen: openConversation,
    onDelete: remove,
  };
}

/** Goes on with it in Lumora's panel, over this screen. */
function openConversation(conversationId: string): void {
  keepActiveConversation(conversationId);
  raise('kestrelbay:open-lumora-chat', { conversationId });
  raise('kestrelbay:lumora-load-conversation', { conversationId });
}
