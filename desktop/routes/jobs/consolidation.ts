/*
 * Serves the state of memory consolidation over HTTP and queues runs for groups the user picks.
 * The pending route works out groups from the store on each request and estimates how many model
 * requests they will take, while the queue route only creates jobs and answers before they have
 * finished. The summary of the last run is read through a reader created once per router.
 */
import { Router } from 'express';
import type { LastConsolidation, PendingGroups, QueuedGroups } from '#shared/memory/consolidation.js';
import { listOf, recordOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import {
  readAgeRange,
  readConsolidationOptions,
} from '../../utils/jobs/consolidation/consolidation-options.js';
import { findGroups, listPending } from '../../utils/jobs/consolidation/find-groups.js';
import { createLastConsolidation } from '../../utils/jobs/consolidation/last-consolidation.js';
import { countQuestions } from '../../utils/jobs/consolidation/write-memo.js';
import type { InternalJobs } from '../../utils/jobs/registry/internal-jobs.js';
import { Refusal } from '../../utils/system/http/refusal.js';

type ConsolidationContext = Pick<
  RouteContext,
  'activeProfileId' | 'debugLogPath' | 'KESTRELBAY_ROOT' | 'memoryManager'
> &
  Pick<InternalJobs, 'queueJob'>;

/** Which months are still to be summed up, and the user's choice of them. */
export function createConsolidationRoutes(context: ConsolidationContext) {
  const { memoryManager, queueJob } = context;
  const lastConsolidation = createLastConsolidation(context);
  const router = Router();

  router.get('/jobs/consolidation/pending', async (req, res) => {
    const found = await findGroups(memoryManager, readAgeRange(req.query), { pauseMs: 0 });
    // Empty input yields the default limits, so nextRun describes a run started without options,
    // whatever age range the query asks for.
    const { maxGroups, maxItemsPerGroup } = readConsolidationOptions({});
    const requests = { nextRun: 0, all: 0 };
    // The position in this list decides what the next run reaches: with a limit of 2, the groups
    // at places 0 and 1 count towards nextRun, and all of them count towards all.
    for (const [place, { uncovered }] of listPending(found.groups).entries()) {
      // One group may need several requests: in the tests, 29 long items take three.
      const count = await countQuestions(uncovered, maxItemsPerGroup);
      requests.all += count;
      if (place < maxGroups) requests.nextRun += count;
    }
    res.json({
      totalCandidates: found.eligibleCount,
      totalGroups: found.groups.length,
      pending: found.groups
        .filter(({ uncovered }) => uncovered.length > 0)
        .map(({ key, uncovered, entries }) => ({ key, size: uncovered.length, total: entries.length })),
      consolidatedItemCount: found.coveredCount,
      requests,
    } satisfies PendingGroups);
  });

  router.post('/jobs/consolidation/queue', (req, res) => {
    const { groupKeys, ...chosen } = recordOf(req.body);
    const { olderThanDays, newerThanDays, maxItemsPerGroup, withDreamCycle } = chosen;
    // The set drops repeated keys and keeps the order of first mention, so a key sent twice yields
    // one job.
    const keys = new Set(listOf(groupKeys).map(String));
    if (keys.size === 0) throw new Refusal(400, 'groupKeys array required');
    const jobs = [...keys].map((key) => {
      const range = { olderThanDays, newerThanDays, maxItemsPerGroup };
      // Each job is bound to a single key and a limit of one group, so each can be followed or
      // cancelled by its own id. Only the named options are passed on; other fields of the body
      // are ignored.
      const options = { ...range, withDreamCycle, maxGroups: 1, groupKeys: [key] };
      return { id: queueJob('consolidation-write', options).id, key };
    });
    res.json({ ok: true, jobs } satisfies QueuedGroups);
  });

  router.get('/jobs/consolidation/last-run', async (_req, res) => {
    // The summary is null until a run has left one.
    res.json({ summary: await lastConsolidation.read() } satisfies LastConsolidation);
  });

  return router;
}
