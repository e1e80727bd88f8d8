import { type Request, Router } from 'express';
import { textOf } from '../../src/shared/unknown-values.js';
import type { RouteContext } from '../server/route-context.js';
import { listPrivateFolders } from '../utils/knowledge/notebook/private-folders.js';

type Noted = { detail: unknown } | { lastDetail: unknown };

/** Tells outside agents what has changed since they last looked. */
export function createChangeRegistryRoutes(
  context: Pick<
    RouteContext,
    'changeRegistry' | 'debugLog' | 'notebookManager' | 'projectIndexUtils' | 'activeProfileId'
  >,
) {
  const { changeRegistry, debugLog } = context;
  const router = Router();

  router.get('/changes/since', async (req, res) => {
    const since = textOf(req.query.ts);
    const categories = textOf(req.query.categories);
    const { changes, summary } = changeRegistry.listChanges(
      since ? Date.parse(since) : 0,
      categories ? categories.split(',').map((category) => category.trim()) : [],
    );
    const show = await createDetailFilter(req);
    res.json({
      changes: changes.map((change) => show(change, change.category)),
      summary: mapValues(summary, show),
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

  router.get('/changes/summary', async (req, res) => {
    const { categories, totalChanges } = changeRegistry.summarizeChanges();
    res.json({ categories: mapValues(categories, await createDetailFilter(req)), totalChanges });
  });

  /** A detail quotes titles and names, which programs outside may not see of what the user keeps from them. */
  async function createDetailFilter({ kestrelbayActor }: Request) {
    if (!kestrelbayActor) return <Change extends Noted>(change: Change) => change;
    const { projects } = await context.projectIndexUtils.loadProjectsIndex();
    const names = [
      ...projects.flatMap(({ name, isPrivate }) => (isPrivate ? name : [])),
      ...(await listPrivateFolders(context.notebookManager, context.activeProfileId)),
    ];
    // An insight may be drawn from anything that the user has ever said.
    const isKept = (category: string, detail: unknown) =>
      category === 'daily-insight' || names.some((name) => String(detail).includes(name));
    return <Change extends Noted>(change: Change, category: string): Change => {
      if (!isKept(category, 'detail' in change ? change.detail : change.lastDetail)) return change;
      return { ...change, ['detail' in change ? 'detail' : 'lastDetail']: null };
    };
  }

  return router;
}

function mapValues<Value>(table: Record<string, Value>, change: (value: Value, name: string) => Value) {
  return Object.fromEntries(Object.entries(table).map(([name, value]) => [name, change(value, name)]));
}
