import { type ErrorRequestHandler, Router } from 'express';
import type {
  InterestAnswer,
  InterestDeleted,
  InterestList,
  MinedInterests,
} from '../../../src/shared/interests.js';
import { recordOf, textOf } from '../../../src/shared/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { InterestRefusal } from '../../utils/profile/interests/interests.js';
import { Refusal } from '../../utils/system/http/refusal.js';

const STATUS = { 'no-title': 400, 'not-found': 404, 'title-taken': 409 };

export function createInterestsRoutes({ interests }: Pick<RouteContext, 'interests'>) {
  const router = Router();

  router.get('/interests', async ({ query }, res) => {
    const includeArchived = textOf(query.includeArchived).toLowerCase() === 'true';
    const items = await interests.list({ includeArchived });
    items.sort((a, b) => (b.lastTouchedAt ?? '').localeCompare(a.lastTouchedAt ?? ''));
    res.json({ items } satisfies InterestList);
  });

  router.post('/interests', async ({ body }, res) => {
    res.json({ item: await interests.add(recordOf(body)) } satisfies InterestAnswer);
  });

  router.post('/interests/mine-from-profile', async (_req, res) => {
    res.json((await interests.mine()) satisfies MinedInterests);
  });

  router.patch('/interests/:id', async ({ params, body }, res) => {
    res.json({ item: await interests.edit(params.id, recordOf(body)) } satisfies InterestAnswer);
  });

  router.post('/interests/:id/archive', async ({ params }, res) => {
    res.json({ item: await interests.setArchived(params.id, true) } satisfies InterestAnswer);
  });

  router.post('/interests/:id/unarchive', async ({ params }, res) => {
    res.json({ item: await interests.setArchived(params.id, false) } satisfies InterestAnswer);
  });

  router.delete('/interests/:id', async ({ params: { id } }, res) => {
    await interests.remove(id);
    res.json({ success: true, id } satisfies InterestDeleted);
  });

  return router.use('/interests', answerRefusal);
}

const answerRefusal: ErrorRequestHandler = (error, _req, _res, next) => {
  next(error instanceof InterestRefusal ? new Refusal(STATUS[error.reason], error.message) : error);
};
