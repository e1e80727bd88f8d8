import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { joinText, readChatMessages } from '../../utils/models/chat/chat-messages.js';
import { withoutContext, withoutTime } from '../spoken-text.js';

/** What a chat request tells the memory pipeline. */
export type ChatRequest = ReturnType<typeof readChatRequest>;

export function readChatRequest(body: unknown) {
  const fields = recordOf(body);
  const chatMessages = readChatMessages(fields.messages);
  const [userMessage = '', previousMessage] = chatMessages
    .filter(({ role }) => role === 'user')
    .slice(-2)
    .map(({ content }) => withoutTime(withoutContext(joinText(content))))
    .reverse();
  return {
    /** As they came, with every field. */
    messages: Array.isArray(fields.messages) ? (fields.messages as unknown[]) : [],
    userMessage,
    previousMessage,
    /** The canvas adds those of the conversation's own. */
    hasKeystones: chatMessages.some(
      ({ content }) => typeof content === 'string' && content.includes('### Keystone Memories'),
    ),
    model: fields.model,
    projectId: textOf(fields.currentProjectId) || undefined,
    threadId: textOf(fields.threadId) || undefined,
    graphId: textOf(fields.currentGraphId) || undefined,
    skipMemoryBundle: Boolean(fields.skipMemoryBundle),
    skipKeystones: Boolean(fields.skipKeystones),
    workMode: Boolean(fields.workMode),
  };
}
