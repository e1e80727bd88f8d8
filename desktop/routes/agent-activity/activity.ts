/*
 * Serves the activity log over two routes, one that lists entries with a summary and one that
 * clears them. The filters apply to the entries and their count, while the summary is asked for
 * without them.
 */
import { Router } from 'express';
import type { ActivityCleared, ActivityReport } from '#shared/agents/agent-activity.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { DEFAULT_LIST_LIMIT } from '../../utils/system/activity-log/activity-log.js';

/** The audit trail of what programs have asked of the API. */
export function createActivityRoutes({ activityLog }: Pick<RouteContext, 'activityLog'>) {
  const router = Router();

  router.get('/agent-activity/list', async ({ query }, res) => {
    // Fetched without a limit so that `count` tells of all matches, even those cut off below.
    const [found, summary] = await Promise.all([
      activityLog.listActivity({
        actor: textOf(query.actor),
        source: textOf(query.source),
        clientId: textOf(query.clientId),
        since: textOf(query.since),
        limit: Number.POSITIVE_INFINITY,
      }),
      activityLog.summarizeActivity(),
    ]);
    // `5` gives five entries; a missing limit, `none`, `0` or `-3` gives the default.
    const limit = Number.parseInt(textOf(query.limit), 10);
    const entries = found.slice(0, limit > 0 ? limit : DEFAULT_LIST_LIMIT);
    res.json({ entries, count: found.length, summary } satisfies ActivityReport);
  });

  router.post('/agent-activity/clear', async (_req, res) => {
    res.json({ success: await activityLog.clearActivity() } satisfies ActivityCleared);
  });

  return router;
}
