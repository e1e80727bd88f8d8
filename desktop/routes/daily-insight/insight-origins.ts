/*
 * Answers two requests about daily insights. One decodes a stored insight and traces it to the
 * memories and keystones it was drawn from. The other hands the work to cleanupGhostKeystones,
 * which either deletes the ghost entries or, in a dry run, only names them.
 */
import { Router } from 'express';
import type { InsightProvenance } from '#shared/profile/daily-insight.js';
import { recordOf } from '#shared/values/unknown-values.js';
import { cleanupGhostKeystones } from '../../memory/keystone-cleanup.js';
import { traceInsight } from '../../utils/knowledge/daily-insight/insight-provenance.js';
import {
  decodeInsightFromMemory,
  isDailyInsight,
} from '../../utils/knowledge/daily-insight/insight-records.js';
import { loadKeystones } from '../../utils/knowledge/keystones/important-keystones.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { DailyInsightContext } from './index.js';

const MAX_LISTED_GHOSTS = 50;

/** What insights were drawn from, and the removal of what no longer counts among it. */
export function createInsightOriginRoutes(context: DailyInsightContext) {
  const { memoryManager, recordChange } = context;
  const router = Router();

  router.get('/daily-insight/provenance/:id', async ({ params }, res) => {
    const memories = await memoryManager.getMemories();
    const entry = memories.find(({ id }) => id === params.id);
    // An id of another kind of memory gets the same 404 as an unknown one, so only insights reach
    // the decoder.
    if (!entry || !isDailyInsight(entry)) throw new Refusal(404, 'insight not found');
    const insight = decodeInsightFromMemory(entry);
    const keystones = insight.sourceKeystoneIds.length > 0 ? await loadKeystones(context) : [];
    res.json(traceInsight(insight, memories, keystones) satisfies InsightProvenance);
  });

  router.post('/daily-insight/cleanup-ghost-keystones', async ({ query, body }, res) => {
    // Only the query text 1 or the boolean true in the body makes a dry run; with anything else,
    // entries are deleted.
    const dryRun = query.dryRun === '1' || recordOf(body).dryRun === true;
    const { deleted, liveKeystones, ghostIds = [] } = await cleanupGhostKeystones(context, { dryRun });
    if (dryRun) {
      // The count covers all ghosts, the list stops at 50: of 120 ghosts, the answer counts 120
      // and names 50.
      const listed = ghostIds.slice(0, MAX_LISTED_GHOSTS);
      return void res.json({ ok: true, ghostCount: ghostIds.length, ghostIds: listed, dryRun });
    }
    if (deleted > 0) {
      recordChange('daily-insight', `Cleaned ${deleted} ghost keystone memory entries`);
    }
    res.json({ ok: true, deleted, liveKeystones });
  });

  return router;
}
