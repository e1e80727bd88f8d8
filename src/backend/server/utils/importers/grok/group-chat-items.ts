import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { addFileNames } from '../attached-files.js';

type Chat = { id: string; messages: ChatMessage[] };
type ChatMessage = { sender: string; message: string; created_at: unknown; mediaIds: string[] };

/** X archives hold one entry for each message, and no conversations. */
export function isChatItem(entry: unknown): boolean {
  return isRecord(recordOf(entry).grokChatItem);
}

/** Puts messages that come in any order, from all chats at once, into conversations. */
export async function groupChatItems(entries: AsyncIterable<unknown>): Promise<Chat[]> {
  const chats = new Map<string, Chat>();
  for await (const entry of entries) {
    const item = recordOf(recordOf(entry).grokChatItem);
    const id = String(item.chatId);
    const chat = chats.get(id) ?? { id, messages: [] };
    chats.set(id, chat);
    chat.messages.push(toMessage(item));
  }
  for (const { messages } of chats.values()) messages.sort(compareTimes);
  return [...chats.values()];
}

function toMessage({ sender, message, createdAt, attachments }: JsonRecord): ChatMessage {
  const files = listOf(attachments).map(recordOf);
  const names = files.map(({ fileName }) => textOf(fileName) || 'file');
  return {
    sender: textOf(recordOf(sender).originalName),
    message: addFileNames(textOf(message), names),
    created_at: createdAt,
    mediaIds: files.map(({ mediaId }) => textOf(mediaId)),
  };
}

/** A question has the time of its answer. */
function compareTimes(a: ChatMessage, b: ChatMessage): number {
  const difference = Date.parse(String(a.created_at)) - Date.parse(String(b.created_at));
  return difference || Number(b.sender === 'USER') - Number(a.sender === 'USER');
}
