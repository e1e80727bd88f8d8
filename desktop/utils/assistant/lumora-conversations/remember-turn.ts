import type { DebugLog } from '../../../../src/backend/base/debug-log.js';
import type { MemoryManager } from '../../../../src/backend/common/memory-manager.js';
import type {
  OverlayAssistantMessage,
  OverlayConversation,
  OverlayUserMessage,
} from '../../../../src/shared/lumora-chat.js';
import type { Settings } from '../../../settings/settings.js';
import { UNNAMED_CHAT } from './derive-title.js';

type TurnMemoryServices = {
  memoryManager: Pick<MemoryManager, 'addMemory' | 'findRepeatedMarks'>;
  settingsManager: Pick<Settings, 'getSettings'>;
  debugLog: DebugLog;
};

const THINKING_HEADING = '[Model thinking — the summarized thought process behind the reply that followed]';

/** Makes the assistant's conversations found by memory search, like those on the canvas. */
export function createTurnMemory({ memoryManager, settingsManager, debugLog }: TurnMemoryServices) {
  /** The answer is out by then: nobody waits for this, and it never rejects. */
  return async function saveGlobalChatTurnToMemory(
    { id, title }: Pick<OverlayConversation, 'id' | 'title'>,
    userMessage: OverlayUserMessage,
    assistantMessage: OverlayAssistantMessage,
    /** Conclusions about the user are drawn from the user's own words alone. */
    author = 'user',
  ): Promise<void> {
    const conversationTitle = title || UNNAMED_CHAT;
    const { thinking = '', model, timestamp } = assistantMessage;
    const source = 'source:lumora-global';
    const conversationTags = [`conversation:${id}`, `title:${conversationTitle}`];
    const lumoraTags = [source, 'actor:lumora-orchestrator', ...conversationTags, `model:${model}`];
    const sides = [
      {
        content: userMessage.content,
        timestamp: userMessage.timestamp,
        tags: [`speaker:${author}`, source, `actor:${author}`, ...conversationTags],
      },
      { content: assistantMessage.content, timestamp, tags: ['speaker:assistant', ...lumoraTags] },
    ];
    // Read now: the user may just have changed it.
    if (thinking.trim() && settingsManager.getSettings().anthropicThinkingInMemorySearch === true) {
      const content = `${THINKING_HEADING}\n${thinking.trim()}`;
      const tags = ['speaker:assistant-thinking', ...lumoraTags, 'kind:model-thinking'];
      sides.push({ content, timestamp, tags });
    }

    try {
      const answer = `${assistantMessage.content}\n${thinking}`;
      const madeFrom = await memoryManager.findRepeatedMarks({ question: userMessage.content, answer });
      for (const side of sides) {
        if (!side.content.trim()) continue;
        await memoryManager.addMemory({
          ...side,
          // The first is what the user has said themselves.
          ...(side !== sides[0] && madeFrom.length > 0 && { data: { madeFrom } }),
          type: 'lumora_global_conversation',
          conversationId: id,
          conversationTitle,
        });
      }
    } catch {
      debugLog('[lumora-global] saveGlobalChatTurnToMemory failed');
    }
  };
}
