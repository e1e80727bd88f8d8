import { groupExchanges } from '#shared/lumora/chat-exchanges.js';
import { nameExchange, type OverlayMessage } from '#shared/lumora/lumora-chat.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { nameRemembered } from '#store/records/deleted-chats.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { conversationOf } from '#store/records/search-indexes.js';
import { retitleConversation } from '../../../memory/retitle-conversation.js';
import { forgetNotedIn } from '../lumora-identity/forget-noted-in.js';
import type { ConversationStore } from './conversation-store.js';

type Services = {
  memoryManager: Pick<
    MemoryManager,
    | 'addTagsBatch'
    | 'baseMemoryPath'
    | 'endTags'
    | 'forgetEntries'
    | 'getConversation'
    | 'getMemories'
    | 'removeTagsBatch'
  >;
  lumoraConversations: ConversationStore;
};

/**
 * Takes out of Lumora's chats what the user has deleted elsewhere, with all that she has noted there. Searches through her
 * chats would else go on telling it to models, word for word.
 */
export function createExchangeForgetter({ memoryManager, lumoraConversations }: Services) {
  /** What these memories have kept. */
  async function forgetSaid(memories: readonly StoredEntry[]): Promise<void> {
    const chats = new Map<string, Set<string>>();
    for (const memory of memories) {
      if (memory.type !== 'lumora_global_conversation') continue;
      const id = conversationOf(memory) ?? '';
      chats.set(id, (chats.get(id) ?? new Set()).add(nameRemembered(memory)));
    }
    for (const [id, deleted] of chats) await forget(id, (message) => deleted.has(nameExchange(message)));
  }

  /** All that was said over a canvas, also where it has never become a memory. */
  async function forgetSaidOver(graphId: string): Promise<void> {
    for (const { id } of await lumoraConversations.listConversations()) {
      await forget(id, (message) => message.role === 'user' && message.viewContext?.graphId === graphId);
    }
  }

  /** With a message goes the whole exchange. */
  async function forget(id: string, isGone: (message: OverlayMessage) => boolean): Promise<void> {
    const conversation = await lumoraConversations.readConversation(id);
    const exchanges = groupExchanges(conversation?.messages ?? []);
    const gone = exchanges.filter((messages) => messages.some(isGone)).flat();
    if (!conversation || gone.length === 0) return;
    const names = new Set(gone.map(nameExchange));
    // Of earlier versions, no mark tells over which canvas they were said.
    const said = (await memoryManager.getConversation(id)).filter((memory) =>
      names.has(nameRemembered(memory)),
    );
    // Whoever has kept something of it reads it once more.
    if (gone.length === conversation.messages.length) await memoryManager.endTags(`conversation:${id}`);
    else {
      const services = { memoryManager, lumoraConversations };
      await forgetNotedIn(new Set([id]), services, (message) => names.has(nameExchange(message)));
    }
    const left = await lumoraConversations.forgetExchanges(id, [...names]);
    await forgetMemories(said);
    const title = left?.title;
    if (title && title !== conversation.title) await retitleConversation(memoryManager, id, title);
  }

  async function forgetMemories(said: readonly StoredEntry[]): Promise<void> {
    const ids = said.map((entry) => entry.id);
    if (ids.length > 0) await memoryManager.forgetEntries(ids, { goesWhenEmpty: true });
  }

  return { forgetSaid, forgetSaidOver };
}
