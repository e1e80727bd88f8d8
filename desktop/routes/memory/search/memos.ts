import { type Request, Router } from 'express';
import { filterInSlices } from '#base/processes/work-slices.js';
import type { LinkedMemories } from '#shared/memory/memory-search.js';
import type { MemoList } from '#shared/memory/memos.js';
import { createPhraseFilter } from '#shared/texts/folded-pattern.js';
import { clamp } from '#shared/values/clamp.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { tagAsker } from '#store/exchanges/tag-asker.js';
import { newestFirst } from '#store/records/memory-entry.js';
import { isStoreOpen } from '../../../memory/open-memory-store.js';
import { onFailure, Refusal } from '../../../utils/system/http/refusal.js';
import type { MemoryRoutesContext } from '../memory-routes-context.js';
import { readNumber } from '../requests.js';
import { findEdges, findOtherEnds } from './related-edges.js';

/** Lists memos, and follows the links from a memory to others. */
export function createMemoRoutes({ memoryManager }: Pick<MemoryRoutesContext, 'memoryManager'>) {
  const router = Router();

  router.get('/list-memos', onFailure({ error: 'Failed to list memos' }), async ({ query }, res) => {
    // The screen for them has all, and looks through them by itself.
    const max = query.all === '1' ? Number.POSITIVE_INFINITY : clamp(readNumber(query.max) ?? 200, 1, 1000);
    const isIn = createPhraseFilter(textOf(query.q));
    const projectId = textOf(query.projectId);
    const memos = await filterInSlices(
      await memoryManager.getMemories(),
      (entry) =>
        entry.type === 'memo' &&
        (!projectId || entry.tags?.includes(`project:${projectId}`)) &&
        isIn(entry.content),
      { pauseMs: 0 },
    );
    res.json({
      memos: newestFirst(memos)
        .slice(0, max)
        .map(({ id, timestamp, content, tags }) => ({ id, timestamp, content, tags })),
      total: memos.length,
    } satisfies MemoList);
  });

  router.put('/memo/:id', onFailure({ error: 'The memo could not be changed' }), async (req, res) => {
    const id = readId(req, 'memo id required');
    const content = textOf(recordOf(req.body).content).trim();
    if (!content) throw new Refusal(400, 'A memo needs a text');
    const memo = await memoryManager.getMemory(id);
    if (memo?.type !== 'memo') throw new Refusal(404, 'This memo is gone');
    await memoryManager.replaceMemory(id, { content, timestamp: memo.timestamp ?? new Date().toISOString() });
    res.json({ id, content });
  });

  /** The memories that a memo sums up. */
  router.get('/memo/:id/linked', onFailure({ error: 'Failed to expand memo' }), async (req, res) => {
    const id = readId(req, 'memo id required');
    const max = readNumber(req.query.max) ?? 200;
    const memories = await memoryManager.getMemories();
    const allEdges = await findEdges(memories, id);
    const edges = allEdges.filter(({ fromId }) => fromId === id || req.query.reverse === '1');
    const ownEdges = edges.filter(({ fromId, reason }) => fromId === id && reason === 'consolidated_summary');
    const taken = (ownEdges.length > 0 ? ownEdges : edges).slice(0, Math.max(0, max));
    const originals = await findOtherEnds(memories, taken, id, max);
    res.json({
      memo: memories.find((entry) => entry.id === id) ?? null,
      originals: originals.map(tagAsker),
      count: originals.length,
    } satisfies LinkedMemories);
  });

  router.get('/memory/:id/neighbors', onFailure({ error: 'Failed to list neighbors' }), async (req, res) => {
    const id = readId(req, 'id required');
    const memories = await memoryManager.getMemories();
    const edges = await findEdges(memories, id);
    const neighbors = await findOtherEnds(memories, edges, id, readNumber(req.query.max) ?? 100);
    res.json({ id, count: neighbors.length, neighbors: neighbors.map(tagAsker) });
  });

  /** Refuses the request when it names no memory, or when there is no store to look in. */
  function readId(req: Request, missingText: string): string {
    const id = textOf(req.params.id).trim();
    if (!id) throw new Refusal(400, missingText);
    if (!isStoreOpen(memoryManager)) throw new Refusal(500, 'MemoryManager not available');
    return id;
  }

  return router;
}
