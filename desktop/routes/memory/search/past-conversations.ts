import { Router } from 'express';
import type {
  ConversationText,
  ForgottenTurns,
  PastConversations,
  PastMessage,
} from '#shared/memory/past-conversations.js';
import { turnOf } from '#shared/memory/turn-tag.js';
import { clamp } from '#shared/values/clamp.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { openForgottenTurns } from '../../../memory/forgotten-turns.js';
import {
  type ConversationDay,
  listTopics,
  openPastConversations,
} from '../../../memory/past-conversations.js';
import { openTurnNodes } from '../../../memory/turns-of-canvas.js';
import { onFailure, Refusal } from '../../../utils/system/http/refusal.js';
import type { MemoryRoutesContext } from '../memory-routes-context.js';
import { readNumber } from '../requests.js';

/** What the user has talked about, whatever program it was with. */
export function createPastConversationRoutes({ memoryManager }: Pick<MemoryRoutesContext, 'memoryManager'>) {
  const { listConversations, readConversation } = openPastConversations(memoryManager);
  const forgottenTurns = openForgottenTurns(memoryManager);
  const router = Router();

  router.get(
    '/past-conversations',
    onFailure({ error: 'Your conversations could not be listed' }),
    async ({ query }, res) => {
      const max = clamp(readNumber(query.max) ?? 500, 1, 100_000);
      const source = textOf(query.source);
      const all = await listConversations();
      const found = source ? all.filter((each) => each.source === source) : all;
      res.json({
        conversations: found.slice(0, max).map((day) => day.describe()),
        total: found.length,
        sources: countBySource(all),
        topics: listTopics(all),
      } satisfies PastConversations);
    },
  );

  router.get(
    '/past-conversations/:id',
    onFailure({ error: 'This conversation could not be read' }),
    async ({ params }, res) => {
      const conversation = await readConversation(textOf(params.id));
      if (!conversation) throw new Refusal(404, 'This conversation is gone');
      const file = await findImport(conversation.messages[0]!.ids);
      const messages = await nameNodes(conversation);
      res.json({ ...conversation, messages, ...(file && { file }) } satisfies ConversationText);
    },
  );

  /** Memory follows what the user deletes on a canvas. */
  router.post('/past-conversations/:id/turns/forget', async ({ params, body }, res) => {
    const isKept = await forgottenTurns.forget(textOf(params.id), readTurnIds(body));
    res.json({ isKept } satisfies ForgottenTurns);
  });
  router.post('/past-conversations/:id/turns/remember', async ({ params, body }, res) => {
    await forgottenTurns.remember(textOf(params.id), readTurnIds(body));
    res.json({ success: true });
  });

  async function nameNodes({ id, messages }: ConversationText): Promise<PastMessage[]> {
    const listNodes = await openTurnNodes(memoryManager, id);
    const memories = await memoryManager.getConversation(id);
    const turns = new Map(memories.map((memory) => [memory.id, turnOf(memory)]));
    return messages.map((message) => {
      const turn = turns.get(message.ids[0]!);
      // Nodes that were made of an import have the ids of its memories.
      return { ...message, nodeIds: turn ? listNodes(turn, message.isUser) : message.ids };
    });
  }

  async function findImport(ids: string[]): Promise<ConversationText['file']> {
    const files = (await memoryManager.listFilesOf(ids)).map((path) => path.split('/'));
    const [source, subfolder, filename] = files.find(([, folder]) => folder === 'imported') ?? [];
    return source && subfolder && filename ? { source, subfolder, filename } : undefined;
  }

  return router;
}

const readTurnIds = (body: unknown) => listOf(recordOf(body).turnIds).map(textOf).filter(Boolean);

/** One that went on for days is listed on each of them, and is still one. */
function countBySource(days: readonly ConversationDay[]): PastConversations['sources'] {
  const counted = new Set<string>();
  const counts: PastConversations['sources'] = {};
  for (const { id, chat, source } of days) {
    const key = `${source} ${id} ${chat}`;
    if (counted.has(key)) continue;
    counted.add(key);
    counts[source] = (counts[source] ?? 0) + 1;
  }
  return counts;
}
