import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { findOutsideOrigin } from '#store/imports/imported.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { keepMarks } from '#store/privacy/told-passages.js';
import { describeParameters, flag, number, text } from '../../../tools/catalogue/parameters.js';
import type { ConversationStore } from '../../lumora-conversations/conversation-store.js';
import type { LumoraTool, ToolFamily } from '../tool-types.js';
import { createThinkingReader } from './read-thinking.js';
import { createChatSearch } from './search-chats.js';

/** The assistant looks back at her own conversations. */
export function createHistoryTools({
  lumoraConversations,
  memoryManager,
}: {
  lumoraConversations: Pick<ConversationStore, 'getGlobalChatsDir' | 'readConversation'>;
  memoryManager: Pick<MemoryManager, 'getConversation'>;
}): ToolFamily {
  /** What a chat has repeated of private things, only its memories know. */
  const withMarks =
    (run: LumoraTool['run']): LumoraTool['run'] =>
    async (args, turn) => {
      const answer = await run(args, turn);
      for (const found of [answer, ...listOf(recordOf(answer).results)].map(recordOf)) {
        const conversationId = textOf(found.conversationId);
        if (!conversationId) continue;
        const memories = await memoryManager.getConversation(conversationId);
        keepMarks(found, ...memories);
        // What she said there may repeat what she had read.
        const origin = memories.map(findOutsideOrigin).find(Boolean);
        if (origin) found.readFrom = [origin];
      }
      return answer;
    };

  return {
    tools: [
      {
        name: 'search_global_chats',
        description:
          'Searches your own past conversations with the user in this panel. Use it to recall what the user told you or what you decided together; `search_self_memory` does not cover conversations. A message is found when it contains the whole query, or any telling word of it. Each result gives the title of the conversation, the time, who spoke and a snippet.',
        parameters: describeParameters(
          {
            query: text('What to look for in past messages'),
            limit: number('How many messages at most: 10 when left out, 30 at most'),
            currentConversationOnly: flag('true searches the open conversation alone; false when left out'),
          },
          ['query'],
        ),
        needsYes: false,
        run: withMarks(createChatSearch(lumoraConversations)),
      },
      {
        name: 'read_own_thinking',
        description:
          'Opens the thinking that is kept of one of your past conversations. It stays out of memory search, as you have asked: open it only when you set out to examine how a past instance of you reasoned, not merely what it concluded. Find the conversation with `search_global_chats` first. Each trace comes with its time and the beginning of the reply. A trace is the abridgment of another model: evidence, not gospel.',
        parameters: describeParameters(
          {
            conversationId: text(
              'The id of the conversation, which begins with gc_, from the results of `search_global_chats`',
            ),
            messageIndex: number(
              'Only the reply at this index, as `search_global_chats` reports it; every reply with thinking when left out',
            ),
          },
          ['conversationId'],
        ),
        needsYes: false,
        run: withMarks(createThinkingReader(lumoraConversations)),
      },
    ],
  };
}
