import { Router } from 'express';
import type { ConversationText, PastConversations } from '#shared/memory/past-conversations.js';
import { clamp } from '#shared/values/clamp.js';
import { textOf } from '#shared/values/unknown-values.js';
import {
  type ConversationDay,
  listTopics,
  openPastConversations,
} from '../../../memory/past-conversations.js';
import { onFailure, Refusal } from '../../../utils/system/http/refusal.js';
import type { MemoryRoutesContext } from '../memory-routes-context.js';
import { readNumber } from '../requests.js';

/** What the user has talked about, whatever program it was with. */
export function createPastConversationRoutes({ memoryManager }: Pick<MemoryRoutesContext, 'memoryManager'>) {
  const { listConversations, readConversation } = openPastConversations(memoryManager);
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
      res.json({ ...conversation, ...(file && { file }) } satisfies ConversationText);
    },
  );

  async function findImport(ids: string[]): Promise<ConversationText['file']> {
    if (!('listFilesOf' in memoryManager)) return undefined;
    const files = (await memoryManager.listFilesOf(ids)).map((path) => path.split('/'));
    const [source, subfolder, filename] = files.find(([, folder]) => folder === 'imported') ?? [];
    return source && subfolder && filename ? { source, subfolder, filename } : undefined;
  }

  return router;
}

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
