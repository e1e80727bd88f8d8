import type { Clock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import { UNNAMED_CHAT } from '#shared/lumora/derive-title.js';
import type {
  OverlayAssistantMessage,
  OverlayConversation,
  OverlayQuestion,
  OverlayUserMessage,
} from '#shared/lumora/lumora-chat.js';
import { TURN_TAG } from '#shared/memory/turn-tag.js';
import { recordOf } from '#shared/values/unknown-values.js';
import { READ_OUTSIDE } from '#store/imports/imported.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { MarkedRecord } from '#store/privacy/marked-record.js';
import { storeInTime } from '#store/store-in-time.js';
import type { Settings } from '../../../settings/settings.js';
import { hasReadOutside } from '../../tools/consent/outside-texts.js';
import { tellEnd } from './tell-end.js';

type TurnMemoryServices = {
  memoryManager: Pick<MemoryManager, 'addMemory' | 'findRepetition'>;
  settingsManager: Pick<Settings, 'getSettings'>;
  debugLog: DebugLog;
  clock?: Clock;
};

const THINKING_HEADING = '[Model thinking — the summarized thought process behind the reply that followed]';

/** Makes the assistant's conversations found by memory search, like those on the canvas. */
export function createTurnMemory(services: TurnMemoryServices) {
  const { memoryManager, settingsManager, debugLog, clock } = services;

  /** The answer is out by then: nobody waits for this, and it never rejects. */
  return async function saveGlobalChatTurnToMemory(
    { id, title }: Pick<OverlayConversation, 'id' | 'title'>,
    userMessage: OverlayQuestion,
    assistantMessage: OverlayAssistantMessage,
    /** Conclusions about the user are drawn from the user's own words alone. */
    author = 'user',
  ): Promise<void> {
    const conversationTitle = title || UNNAMED_CHAT;
    const { thinking = '', model, timestamp } = assistantMessage;
    const source = 'source:lumora-global';
    const conversationTags = [
      `conversation:${id}`,
      `title:${conversationTitle}`,
      TURN_TAG + userMessage.turnId,
    ];
    const origin = hasReadOutside() ? [READ_OUTSIDE] : [];
    const lumoraTags = [
      source,
      'actor:lumora-orchestrator',
      ...conversationTags,
      `model:${model}`,
      ...origin,
    ];
    const sides = [
      {
        content: userMessage.content,
        timestamp: userMessage.timestamp,
        tags: [`speaker:${author}`, source, `actor:${author}`, ...conversationTags],
      },
      { content: tellEnd(assistantMessage), timestamp, tags: ['speaker:assistant', ...lumoraTags] },
    ];
    // Read now: the user may just have changed it.
    if (thinking.trim() && settingsManager.getSettings().anthropicThinkingInMemorySearch === true) {
      const content = `${THINKING_HEADING}\n${thinking.trim()}`;
      const tags = ['speaker:assistant-thinking', ...lumoraTags, 'kind:model-thinking'];
      sides.push({ content, timestamp, tags });
    }

    await storeInTime(storeSides, {
      clock,
      onFailure: () => debugLog('[lumora-global] saveGlobalChatTurnToMemory failed'),
    });

    async function storeSides(): Promise<void> {
      const place = readPlace(userMessage);
      const own = await memoryManager.findRepetition({ question: '', answer: '', place });
      const repeated = await memoryManager.findRepetition({
        question: userMessage.content,
        answer: `${assistantMessage.content}\n${thinking}`,
        conversationId: id,
        place,
      });
      for (const side of sides) {
        if (!side.content.trim()) continue;
        // The first is what the user has said themselves.
        const repetition = side === sides[0] ? own : repeated;
        await memoryManager.addMemory({
          ...side,
          ...(repetition.madeFrom.length > 0 && { data: repetition }),
          type: 'lumora_global_conversation',
          conversationId: id,
          conversationTitle,
        });
      }
    }
  };
}

/** The canvas or the notebook page that the two have spoken over. */
function readPlace({ viewContext }: OverlayUserMessage): MarkedRecord {
  const { graphId, page } = recordOf(viewContext);
  const { domain } = recordOf(page);
  return { graphId, breadcrumb: domain ? { domain } : undefined };
}
