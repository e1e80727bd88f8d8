import { Router } from 'express';
import { textOf } from '../../src/shared/records.js';
import type { RouteContext } from '../server/route-context.js';

/** Tells outside agents what has changed since they last looked. */
export function createChangeRegistryRoutes({
  changeRegistry,
  debugLog,
}: Pick<RouteContext, 'changeRegistry' | 'debugLog'>) {
  const router = Router();

  router.get('/changes/since', ({ query }, res) => {
    const since = textOf(query.ts);
    const categories = textOf(query.categories);
    res.json({
      ...changeRegistry.listChanges(
        since ? Date.parse(since) : 0,
        categories ? categories.split(',').map((category) => category.trim()) : [],
      ),
      since: since || null,
    });
  });

  router.post('/changes/notify', (req, res) => {
    const category = textOf(req.body?.category);
    if (!category) {
      res.status(400).json({ error: 'category required' });
      return;
    }
    const timestamp = changeRegistry.recordChange(category, req.body.detail);
    debugLog('[changes] an agent noted a change');
    res.json({ success: true, category, timestamp });
  });

  router.get('/changes/summary', (_req, res) => void res.json(changeRegistry.summarizeChanges()));

  return router;
}
