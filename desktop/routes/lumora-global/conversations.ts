import { Router } from 'express';
import type {
  OverlayConversationAnswer,
  OverlayConversationsAnswer,
} from '../../../src/shared/lumora-chat.js';
import { readTextField } from '../../utils/chat/chat-messages.js';
import { Refusal } from '../../utils/http/refusal.js';
import type { ConversationStore } from '../../utils/lumora-conversations/conversation-store.js';

const NOT_FOUND = 'Conversation not found';

export function createConversationRoutes(conversations: ConversationStore) {
  const router = Router();

  router.get('/lumora-global/conversations', async (_req, res) => {
    const list = await conversations.listConversations();
    res.json({ conversations: list } satisfies OverlayConversationsAnswer);
  });

  router.get('/lumora-global/conversations/:id', async (req, res) => {
    const conversation = await conversations.readConversation(req.params.id);
    if (!conversation) throw new Refusal(404, NOT_FOUND);
    res.json({ conversation } satisfies OverlayConversationAnswer);
  });

  router.post('/lumora-global/conversations', async (req, res) => {
    const conversation = conversations.startConversation(readTextField(req.body?.currentView));
    await conversations.saveNewConversation(conversation);
    res.json({ conversation } satisfies OverlayConversationAnswer);
  });

  router.delete('/lumora-global/conversations/:id', async (req, res) => {
    if (!(await conversations.getGlobalChatsDir())) throw new Refusal(503, 'No active profile');
    if (!(await conversations.deleteConversation(req.params.id))) throw new Refusal(404, NOT_FOUND);
    res.json({ success: true });
  });

  return router;
}
