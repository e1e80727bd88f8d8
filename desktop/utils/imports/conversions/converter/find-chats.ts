/*
 * Searches all memory entries in one pass, keeping for each chat the wanted words that have not
 * turned up yet. The title strikes out words first, then each entry strikes out more, so the words
 * may be spread over several messages. Chats with nothing left missing are then traced back to
 * their files through the id of their first entry.
 */
import { createWorkSlices } from '#base/processes/work-slices.js';
import type { FoundChats } from '#shared/imports/converter.js';
import { readConversationTitle } from '#shared/memory/conversation-title.js';
import { foldText, readSearchedWords } from '#shared/texts/fold-text.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { conversationOf } from '#store/records/search-indexes.js';

/** The imported chats that hold all words of a text, in their titles or in what was said. */
export async function findChats(
  memoryManager: Pick<MemoryManager, 'getMemories' | 'listFilesOf'>,
  text: string,
): Promise<FoundChats> {
  const wanted = readSearchedWords(text);
  const chats = new Map<string, { missing: string[]; id: string; messageId?: string }>();
  const slices = createWorkSlices();
  for (const entry of await memoryManager.getMemories()) {
    if (slices.isOver()) await slices.next();
    const conversation = conversationOf(entry);
    if (conversation === undefined) continue;
    let chat = chats.get(conversation);
    if (!chat) {
      const title = foldText(readConversationTitle(entry));
      chat = { missing: wanted.filter((word) => !title.includes(word)), id: entry.id };
      chats.set(conversation, chat);
    }
    // Also true from the start when the title holds every word; such a chat is found without a
    // message id.
    if (chat.missing.length === 0) continue;
    const said = foldText(entry.content);
    const missing = chat.missing.filter((word) => !said.includes(word));
    // Its last words make the chat one that was looked for.
    if (missing.length < chat.missing.length) chat.messageId = entry.id;
    chat.missing = missing;
  }
  const found = [...chats.values()].filter(({ missing }) => missing.length === 0);
  const paths = await memoryManager.listFilesOf(found.map(({ id }) => id));
  // "ChatGPT/imported/boat_knot.jsonl" becomes "ChatGPT/boat_knot.jsonl"; paths outside an
  // imported folder are dropped.
  const files = paths.flatMap((path) => {
    const [source, folder, name] = path.split('/');
    return folder === 'imported' && name ? `${source}/${name}` : [];
  });
  return { files, messageIds: found.flatMap(({ messageId }) => messageId ?? []) };
}
