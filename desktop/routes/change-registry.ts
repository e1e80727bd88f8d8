/*
 * Lets agents ask what has changed since a given time, note a change of their own and read totals
 * by category. Both reading routes hand the registry a filter made for the request, which decides
 * by subject id whose details a caller outside may hear. Callers inside get no filter.
 */
import { Router } from 'express';
import { toDate } from '#shared/values/local-day.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { isOutside } from '#store/privacy/audience.js';
import type { RouteContext } from '../server/route-context.js';
import { ABOUT_NOTHING } from '../utils/agents/change-registry/change-registry.js';
import { Refusal } from '../utils/system/http/refusal.js';

type ChangeServices = Pick<
  RouteContext,
  'changeRegistry' | 'debugLog' | 'notebookManager' | 'projectIndexUtils' | 'activeProfileId'
>;

/** Tells outside agents what has changed since they last looked. */
export function createChangeRegistryRoutes(context: ChangeServices) {
  const { changeRegistry, debugLog } = context;
  const router = Router();

  router.get('/changes/since', async (req, res) => {
    const since = textOf(req.query.ts);
    const categories = textOf(req.query.categories);
    const { changes, summary } = changeRegistry.listChanges(
      since ? toDate(since).getTime() : 0,
      categories ? categories.split(',').map((category) => category.trim()) : [],
      await createSubjectFilter(context),
    );
    res.json({ changes, summary, since: since || null });
  });

  router.post('/changes/notify', (req, res) => {
    const { category: given, detail } = recordOf(req.body);
    const category = textOf(given);
    if (!category) throw new Refusal(400, 'category required');
    // The caller names no subject, so ABOUT_NOTHING is passed where a subject id would go.
    const timestamp = changeRegistry.recordChange(category, detail, ABOUT_NOTHING);
    debugLog('[changes] an agent noted a change');
    res.json({ success: true, category, timestamp });
  });

  router.get('/changes/summary', async (_req, res) => {
    res.json(changeRegistry.summarizeChanges(await createSubjectFilter(context)));
  });

  return router;
}

/** A detail quotes titles and names. Programs outside hear it while the thing itself is there for them. */
async function createSubjectFilter({ notebookManager, projectIndexUtils, activeProfileId }: ChangeServices) {
  // Checked first, so callers inside do not wait for projects and pages to load.
  if (!isOutside()) return undefined;
  const [{ projects }, pages] = await Promise.all([
    projectIndexUtils.loadProjectsIndex(),
    notebookManager.readPages(activeProfileId),
  ]);
  const projectIds = new Set(projects.map(({ id }) => id));
  // A subject passes if it is a known project or a known page. Both sets are loaded anew for each
  // request, so an id that is no longer in either stops passing.
  return (subjectId: string) => projectIds.has(subjectId) || pages.has(subjectId);
}
