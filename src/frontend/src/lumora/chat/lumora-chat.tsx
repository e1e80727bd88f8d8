import { useEffect } from 'react';
import { useWindowEvent } from '#lib/window/window-events.js';
import { ChatPanel } from './chat-panel.js';
import {
  followConversation,
  loadConversation,
  resumeConversation,
  useConversation,
} from './conversation/lumora-conversation.js';
import { usePanelFrame } from './frame/use-panel-frame.js';
import { useLumoraPanel, useLumoraPanelOpening } from './panel-open.js';
import { keepViewContext } from './view-context.js';

/** The assistant's panel over every screen. Closed, it goes on listening, and its conversation goes on. */
export function LumoraChat() {
  const isOpen = useLumoraPanel((panel) => panel.isOpen);
  const panelFrame = usePanelFrame();
  useLumoraPanelOpening();
  useEffect(resumeConversation, []);
  useEffect(followConversation, []);
  useWindowEvent('kestrelbay:lumora-view-context', keepViewContext);
  useWindowEvent('kestrelbay:lumora-load-conversation', (detail) => {
    const { conversationId: id, foundAt } = detail ?? {};
    const { conversationId, messages } = useConversation.getState();
    // One that could not be read before is tried again.
    if (id && (id !== conversationId || messages.length === 0 || foundAt !== undefined)) {
      void loadConversation(id, foundAt);
    }
  });
  return isOpen && <ChatPanel {...panelFrame} />;
}
