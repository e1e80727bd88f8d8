import { createWorkSlices } from '#base/processes/work-slices.js';
import { readConversationTitle } from '#shared/memory/conversation-title.js';
import { foldText, readSearchedWords } from '#shared/texts/fold-text.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { conversationOf } from '#store/records/search-indexes.js';

/** The files of the imported chats that hold all words of a text, in their titles or in what was said, as "Grok/tides.jsonl". */
export async function findChats(
  memoryManager: Pick<MemoryManager, 'getMemories' | 'listFilesOf'>,
  text: string,
): Promise<string[]> {
  const wanted = readSearchedWords(text);
  const chats = new Map<string, { missing: string[]; id: string }>();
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
    if (chat.missing.length === 0) continue;
    const said = foldText(entry.content);
    chat.missing = chat.missing.filter((word) => !said.includes(word));
  }
  const found = [...chats.values()].filter(({ missing }) => missing.length === 0);
  const files = await memoryManager.listFilesOf(found.map(({ id }) => id));
  return files.flatMap((path) => {
    const [source, folder, name] = path.split('/');
    return folder === 'imported' && name ? `${source}/${name}` : [];
  });
}
