import { Router } from 'express';
import type { OverlayConversationAnswer, OverlayConversationsAnswer } from '#shared/lumora/lumora-chat.js';
import type { RouteContext } from '../../server/route-context.js';
import type { ConversationStore } from '../../utils/assistant/lumora-conversations/conversation-store.js';
import { createExchangeForgetter } from '../../utils/assistant/lumora-conversations/forget-exchanges.js';
import { readTextField } from '../../utils/models/chat/chat-messages.js';
import { Refusal } from '../../utils/system/http/refusal.js';

const NOT_FOUND = 'Conversation not found';

export function createConversationRoutes({
  lumoraConversations: conversations,
  memoryManager,
}: { lumoraConversations: ConversationStore } & Pick<RouteContext, 'memoryManager'>) {
  const router = Router();
  const { forgetSaid } = createExchangeForgetter({ lumoraConversations: conversations, memoryManager });
  memoryManager.onDeleted(({ lost = [] }) => forgetSaid(lost));

  router.get('/lumora-global/conversations', async (req, res) => {
    const list = await conversations.listConversations(readTextField(req.query.q));
    res.json({ conversations: list } satisfies OverlayConversationsAnswer);
  });

  router.get('/lumora-global/conversations/:id', async (req, res) => {
    const conversation = await conversations.readConversation(req.params.id);
    // A panel that shows it is to keep what it has, unless the user has deleted it.
    if (!conversation)
      throw new Refusal(404, NOT_FOUND, { isDeleted: !conversations.hasFile(req.params.id) });
    const forgotten = conversations.listForgotten(conversation.id);
    res.json({ conversation, forgotten } satisfies OverlayConversationAnswer);
  });

  router.post('/lumora-global/conversations', async (req, res) => {
    const conversation = conversations.startConversation(readTextField(req.body?.currentView));
    await conversations.saveNewConversation(conversation);
    res.json({ conversation, forgotten: [] } satisfies OverlayConversationAnswer);
  });

  router.delete('/lumora-global/conversations/:id', async (req, res) => {
    if (!(await conversations.getGlobalChatsDir())) throw new Refusal(503, 'No active profile');
    const wasThere = await conversations.readConversation(req.params.id);
    // First, so that the user can try again when it fails.
    await forget(req.params.id);
    const isDeleted = await conversations.deleteConversation(req.params.id);
    // It may have gone with the last of its memories.
    if (!isDeleted && !wasThere) throw new Refusal(404, NOT_FOUND);
    res.json({ success: true });
  });

  /** Else every search and the next prompt would still tell what the user has deleted. */
  async function forget(conversationId: string): Promise<void> {
    const conversationTag = `conversation:${conversationId}`;
    // An answer may still be on its way.
    await memoryManager.endTags(conversationTag);
    const memories = await memoryManager.getMemories({ withDeleted: true });
    const said = memories.filter(
      ({ type, tags }) => type === 'lumora_global_conversation' && tags?.includes(conversationTag),
    );
    const ids = said.map(({ id }) => id);
    if (ids.length > 0) await memoryManager.forgetEntries(ids);
  }

  return router;
}
