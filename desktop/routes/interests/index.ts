/*
 * Offers the user's interests over HTTP: listing, adding, mining, editing, archiving and deleting.
 * The handlers shape requests and answers, while the interests service does the work and its
 * errors pass through uncaught. Mining runs as an errand, whose signal is handed on so that it can
 * be aborted.
 */
import { Router } from 'express';
import type {
  InterestAnswer,
  InterestDeleted,
  InterestList,
  MinedInterests,
} from '#shared/news/interests.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';

export function createInterestsRoutes({ interests, errands }: Pick<RouteContext, 'interests' | 'errands'>) {
  const router = Router();

  router.get('/interests', async ({ query }, res) => {
    // The text true counts in any letter case; other values, such as 1, leave the archived ones
    // out.
    const includeArchived = textOf(query.includeArchived).toLowerCase() === 'true';
    const items = await interests.list({ includeArchived });
    // Latest first. ISO times sort correctly as text, and an interest without one compares as
    // empty and goes last.
    items.sort((a, b) => (b.lastTouchedAt ?? '').localeCompare(a.lastTouchedAt ?? ''));
    res.json({ items } satisfies InterestList);
  });

  router.post('/interests', async ({ body }, res) => {
    res.json({ item: await interests.add(recordOf(body)) } satisfies InterestAnswer);
  });

  router.post(
    '/interests/mine-from-profile',
    errands.route('interests', (_req, { signal }): Promise<MinedInterests> => interests.mine(signal)),
  );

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

  return router;
}
