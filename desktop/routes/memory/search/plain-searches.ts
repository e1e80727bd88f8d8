/*
 * Answers two GET searches over the memories, each with its text in `q` and an optional limit in
 * `max`. The first hands both to the manager's vector search; the second fetches the conversation
 * summaries and filters them here by phrase. A failure goes out through onFailure with the message
 * of its route.
 */
import { Router } from 'express';
import { createPhraseFilter } from '#shared/texts/folded-pattern.js';
import { textOf } from '#shared/values/unknown-values.js';
import { isStoreOpen } from '../../../memory/open-memory-store.js';
import { onFailure } from '../../../utils/system/http/refusal.js';
import type { MemoryRoutesContext } from '../memory-routes-context.js';
import { readNumber } from '../requests.js';

const DEFAULT_MAX = 10;

/** Searches by likeness of meaning alone, and through the summaries of conversations. */
export function createPlainSearchRoutes({ memoryManager }: Pick<MemoryRoutesContext, 'memoryManager'>) {
  const router = Router();

  router.get(
    '/vector-search',
    onFailure({ error: 'Vector search not available' }),
    async ({ query }, res) => {
      const max = readNumber(query.max) ?? DEFAULT_MAX;
      res.json(isStoreOpen(memoryManager) ? await memoryManager.vectorSearch(textOf(query.q), max) : []);
    },
  );

  router.get(
    '/conversation-search',
    onFailure({ error: 'Conversation search not available' }),
    async ({ query }, res) => {
      // A negative limit becomes 0, since slice(0, -1) would return all matches but the last.
      const max = Math.max(0, readNumber(query.max) ?? DEFAULT_MAX);
      const isIn = createPhraseFilter(textOf(query.q));
      const summaries = Object.entries(await memoryManager.getConversationSummaries());
      // Each summary is a pair of title and recap, and a match in either is enough.
      const found = summaries.filter((summary) => summary.some(isIn));
      res.json(found.slice(0, max).map(([title, recap]) => ({ title, recap })));
    },
  );

  return router;
}
