import { withoutContext, withoutTime } from '#shared/memory/spoken-text.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { type ChatMessage, joinText, readChatMessages } from '../../utils/models/chat/chat-messages.js';

const FIRST_WORDS_LENGTH = 2000;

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
  const threadId = textOf(fields.threadId) || undefined;
  const heldTurns = Array.isArray(fields.heldTurns) ? fields.heldTurns.map(textOf) : undefined;
  const turnId = textOf(fields.roundtableTurn) || textOf(fields.turnId);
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
    threadId,
    heldTurns,
    /** With the one that begins here. */
    turnIds: [...(heldTurns ?? []), turnId],
    /**
     * The same in all requests of a conversation, and in those of its branches, for providers know it by its first words.
     * Undefined where the caller does not say that there is one.
     */
    conversation: threadId && [threadId, nameFirstWords(chatMessages)].join(' '),
    /** The model has answered before. */
    goesOn: chatMessages.some(({ role }) => role === 'assistant'),
    graphId: textOf(fields.currentGraphId) || undefined,
    skipMemoryBundle: Boolean(fields.skipMemoryBundle),
    skipKeystones: Boolean(fields.skipKeystones),
    workMode: Boolean(fields.workMode),
  };
}

function nameFirstWords(messages: ChatMessage[]): string {
  const text = joinText(messages.find(({ role }) => role !== 'system')?.content);
  return `${text.length} ${text.slice(0, FIRST_WORDS_LENGTH)}`;
}
