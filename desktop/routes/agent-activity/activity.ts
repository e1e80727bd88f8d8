import { Router } from 'express';
import type { ActivityCleared, ActivityReport } from '#shared/agents/agent-activity.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';

/** The audit trail of what programs have asked of the API. */
export function createActivityRoutes({ activityLog }: Pick<RouteContext, 'activityLog'>) {
  const router = Router();

  router.get('/agent-activity/list', async ({ query }, res) => {
    const [entries, summary] = await Promise.all([
      activityLog.listActivity({
        actor: textOf(query.actor),
        source: textOf(query.source),
        clientId: textOf(query.clientId),
        since: textOf(query.since),
        limit: Number.parseInt(textOf(query.limit), 10),
      }),
      activityLog.summarizeActivity(),
    ]);
    res.json({ entries, summary } satisfies ActivityReport);
  });

  router.post('/agent-activity/clear', async (_req, res) => {
    res.json({ success: await activityLog.clearActivity() } satisfies ActivityCleared);
  });

  return router;
}
