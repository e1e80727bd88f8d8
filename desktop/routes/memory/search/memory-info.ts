import { Router } from 'express';
import type { MemoryStats } from '#shared/memory/memory-stats.js';
import { onceForList } from '#store/records/once-for-list.js';
import { isStoreOpen } from '../../../memory/open-memory-store.js';
import { summarizeMemories } from '../../../memory/summarize-memories.js';
import { Refusal } from '../../../utils/system/http/refusal.js';
import type { MemoryRoutesContext } from '../memory-routes-context.js';

export function createMemoryInfoRoute({ memoryManager }: Pick<MemoryRoutesContext, 'memoryManager'>) {
  const summarize = onceForList(summarizeMemories);
  const router = Router();

  router.get('/memory-info', async (_req, res) => {
    if (!isStoreOpen(memoryManager)) throw new Refusal(500, 'MemoryManager not available');
    const memories = await memoryManager.getMemories();
    res.json((await summarize(memories)) satisfies MemoryStats);
  });

  return router;
}
