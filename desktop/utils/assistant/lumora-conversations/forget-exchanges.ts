import { groupExchanges } from '#shared/lumora/chat-exchanges.js';
import type { OverlayMessage } from '#shared/lumora/lumora-chat.js';
import type { MemoryManager } from '#store/memory-manager.js';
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
    const times = new Map<string, Set<string | undefined>>();
    for (const memory of memories) {
      if (memory.type !== 'lumora_global_conversation') continue;
      const id = conversationOf(memory) ?? '';
      times.set(id, (times.get(id) ?? new Set()).add(memory.timestamp));
    }
    for (const [id, deleted] of times) await forget(id, ({ timestamp }) => deleted.has(timestamp));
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
    const times = new Set(gone.map(({ timestamp }) => timestamp));
    const isDeleted = ({ timestamp = '' }: { timestamp?: string }) => times.has(timestamp);
    // Of earlier versions, no mark tells over which canvas they were said.
    const said = (await memoryManager.getConversation(id)).filter(isDeleted);
    // Whoever has kept something of it reads it once more.
    if (gone.length === conversation.messages.length) await memoryManager.endTags(`conversation:${id}`);
    else await forgetNotedIn(new Set([id]), { memoryManager, lumoraConversations }, isDeleted);
    const left = await lumoraConversations.forgetMessages(id, [...times]);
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
