import { Router } from 'express';
import { recordOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';

/** What windows do with an errand that they follow. Each is started by its feature's own route. */
export function createErrandRoutes({ errands }: Pick<RouteContext, 'errands'>) {
  const router = Router();

  router.post('/errands/:name/stop', ({ params }, res) => {
    errands.stop(params.name);
    res.json({ ok: true });
  });

  router.post('/errands/:name/seen', ({ params, body }, res) => {
    errands.markSeen(params.name, recordOf(body).rest);
    res.json({ ok: true });
  });

  return router;
}
