/*
 * Turns a conversation into memories and hands them over in a single `addConversation` call.
 * `readMessages` yields the messages in order, and the caller's `describe` adds tags and data to
 * each. The versions that the user has left go along as a function, so they are read only when
 * that is called.
 */
import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import type { ImportedMemories } from '../imported-memories.js';
import type { ImportedMessageMemory } from '../importer-contract.js';
import { createTitleSlug } from '../title-slug.js';
import { readLeftMessages, readMessages, type TimedMessage } from './read-messages.js';

type MemoryParts = Pick<ImportedMessageMemory, 'tags' | 'data'>;

/** Stores what was said in a conversation. Where a message cannot be read, those before it are kept, and it throws. */
export async function storeConversation(
  conversation: JsonRecord,
  id: string,
  memories: ImportedMemories,
  describe: (message: TimedMessage, conversationTags: string[]) => MemoryParts,
): Promise<void> {
  const conversationTitle = textOf(conversation.title);
  const conversationTags = [
    `conversation:${id}`,
    ...(conversationTitle ? [`title:${createTitleSlug(conversationTitle)}`] : []),
  ];
  // Declared outside the `try`, so that the `finally` can still store what was read before a
  // message failed.
  const read: ImportedMessageMemory[] = [];
  try {
    for (const message of readMessages(conversation)) {
      const { timestamp, text, earlierText } = message;
      // A `title` in this data wins over the conversation's, as it is spread later.
      const { tags, data } = describe(message, conversationTags);
      read.push({
        timestamp,
        type: 'imported_chatgpt_memory',
        content: text,
        earlierContent: earlierText,
        conversationId: id,
        conversationTitle,
        isTitleGiven: conversationTitle !== '',
        tags,
        // The tag has lost its capitals and signs.
        data: conversationTitle ? { title: conversationTitle, ...data } : data,
      });
    }
  } finally {
    // Runs after a failure too; the error then goes on to the caller once this is done.
    await memories.addConversation(read, () =>
      Array.from(readLeftMessages(conversation), ({ timestamp, text, earlierText }) => ({
        timestamp,
        content: text,
        earlierContent: earlierText,
        tags: conversationTags,
      })),
    );
  }
}
