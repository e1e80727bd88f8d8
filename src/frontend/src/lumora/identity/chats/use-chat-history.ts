import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { reloadAnswers, useAnswer, useLastAnswer } from '#lib/server/use-answer.js';
import { raise } from '#lib/window/window-events.js';
import { useSettled } from '#lib/work/use-settled.js';
import type { OverlayConversationSummary, OverlayConversationsAnswer } from '#shared/lumora/lumora-chat.js';
import { keepActiveConversation } from '../../chat/conversation/active-conversation.js';
import { startNewConversation, useConversation } from '../../chat/conversation/lumora-conversation.js';
import { CONVERSATIONS_PATH, conversationPath } from '../../chat/conversation/settle-tools.js';

/** Asks for the list each time it is shown, and for those in which something was said. */
export function useChatHistory(isShown: boolean) {
  const [query, setQuery] = useState('');
  const wanted = useSettled(query).trim();
  const found = useAnswer<OverlayConversationsAnswer>(
    wanted ? `${CONVERSATIONS_PATH}?${new URLSearchParams({ q: wanted })}` : null,
    { isPaused: !isShown },
  );
  const lastFound = useLastAnswer(found.data);
  const { data, error, reload } = useAnswer<OverlayConversationsAnswer>(CONVERSATIONS_PATH, {
    isPaused: !isShown,
  });

  async function remove(id: string): Promise<void> {
    await sendJson('DELETE', conversationPath(id)).finally(() => reloadAnswers(CONVERSATIONS_PATH));
    // In the panel it would look as if Lumora still knew of it.
    if (useConversation.getState().conversationId === id) startNewConversation();
  }

  return {
    conversations: data?.conversations ?? null,
    /** Those that the search has found; null until that is known. */
    found: ((wanted && lastFound) || data)?.conversations ?? null,
    query,
    onQuery: setQuery,
    error: wanted ? found.error : error,
    reload: wanted ? found.reload : reload,
    onOpen: openLumoraChat,
    onDelete: remove,
  };
}

/** Goes on with it in Lumora's panel, over this screen. */
export function openLumoraChat({
  id: conversationId,
  foundAt,
}: Pick<OverlayConversationSummary, 'id' | 'foundAt'>): void {
  keepActiveConversation(conversationId);
  raise('kestrelbay:open-lumora-chat', { conversationId });
  raise('kestrelbay:lumora-load-conversation', { conversationId, foundAt });
}
