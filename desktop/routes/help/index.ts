import { Router } from 'express';
import type { HelpList, HelpSearchAnswer } from '#shared/lumora/help.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';

/** The application's own help. */
export function createHelpRoutes({ help }: Pick<RouteContext, 'help'>) {
  const router = Router();

  router.post('/help/search', async ({ body }, res) => {
    res.json((await help.searchHelp(recordOf(body))) satisfies HelpSearchAnswer);
  });

  router.get('/help/list', async (_req, res) => {
    const entries = await help.listAllEntries();
    res.json({ entries, count: entries.length } satisfies HelpList);
  });

  return router;
}
