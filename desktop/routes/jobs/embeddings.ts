/*
 * Starts the indexing job with the body as its options, and stores a link between two memories.
 * The link is itself a memory, written through the same `addMemory` as others, so it needs no
 * store of its own.
 */
import { Router } from 'express';
import type { StartedJob } from '#shared/jobs/jobs.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { InternalJobs } from '../../utils/jobs/registry/internal-jobs.js';
import { Refusal } from '../../utils/system/http/refusal.js';

type EmbeddingServices = Pick<InternalJobs, 'startJob'> & {
  memoryManager: Pick<MemoryManager, 'addMemory'>;
};

/** Makes memories findable by meaning, and links two of them by hand. */
export function createEmbeddingRoutes({ memoryManager, startJob }: EmbeddingServices) {
  const router = Router();

  router.post('/jobs/embed-index', (req, res) => {
    res.json({ job: startJob('embed-index', recordOf(req.body)) } satisfies StartedJob);
  });

  router.post('/memory/relate', async (req, res) => {
    const { fromId, toId, projectId } = recordOf(req.body);
    if (!textOf(fromId) || !textOf(toId)) throw new Refusal(400, 'fromId and toId required');
    // Both ids travel inside the JSON content. One edge is enough for a pair, as the relationships
    // map lists it from either end. An empty project id is passed as undefined.
    const edge = await memoryManager.addMemory({
      type: 'related_edge',
      content: JSON.stringify({ fromId, toId, reason: 'manual' }),
      tags: ['related'],
      timestamp: new Date().toISOString(),
      projectId: textOf(projectId) || undefined,
    });
    res.json({ ok: true, edge });
  });

  return router;
}
