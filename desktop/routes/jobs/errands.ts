import { Router } from 'express';
import type { ErrandAnswer } from '#shared/jobs/errands.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';

/** What windows do with an errand that they follow. Each is started by its feature's own route. */
export function createErrandRoutes({ errands }: Pick<RouteContext, 'errands'>) {
  const router = Router();

  /** For a window that has lost the connection by which it was told. */
  router.get('/errands/:name', ({ params }, res) => {
    res.json({ state: errands.read(params.name) } satisfies ErrandAnswer);
  });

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
