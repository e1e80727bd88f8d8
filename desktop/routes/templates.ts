/*
 * Serves saving, listing, reading and deleting of canvas templates. The store keeps them in a
 * folder common to all profiles, while the texts a user typed are kept with the profile and put
 * back when that user reads a template. Seeding starts as soon as the routes are created, and each
 * request under /templates waits for it.
 */
import { join } from 'node:path';
import { Router } from 'express';
import { getDataFolders } from '#base/paths/data-root.js';
import type {
  TemplateAnswer,
  TemplateDeleted,
  TemplateList,
  TemplateSaved,
} from '#shared/projects/templates.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../server/route-context.js';
import { buildTemplate } from '../utils/canvas/templates/build-template.js';
import { createOwnTexts } from '../utils/canvas/templates/own-texts.js';
import { takeOwnTexts } from '../utils/canvas/templates/take-own-texts.js';
import { createTemplateStore } from '../utils/canvas/templates/template-store.js';
import { onFailure, Refusal } from '../utils/system/http/refusal.js';
import { requireProfileRoot } from '../utils/system/profiles/profile-root.js';

type TemplatesContext = Pick<
  RouteContext,
  'debugLog' | 'KESTRELBAY_ROOT' | 'applicationDir' | 'resolvedPaths'
>;

/** Canvases to begin with: the user's own, and some that come with the application. */
export function createTemplateRoutes(context: TemplatesContext) {
  const { debugLog, KESTRELBAY_ROOT, applicationDir, resolvedPaths } = context;
  const profileRoot = requireProfileRoot(resolvedPaths);
  const ownTexts = createOwnTexts(profileRoot);
  const store = createTemplateStore({
    templatesDir: getDataFolders(KESTRELBAY_ROOT).TEMPLATES_DIR,
    builtInDir: join(applicationDir, 'desktop', 'data', 'builtin-templates'),
    restoredDir: join(profileRoot, 'templates'),
    debugLog,
  });
  // Own texts are taken once the store has been filled. A failure of either step is logged and
  // goes no further, so this promise is fulfilled in any case and requests aren't refused because
  // of it.
  const seeded = store
    .seed()
    .then(() => takeOwnTexts({ store, ownTexts, profileRoot }))
    .catch(() => debugLog('[Templates] own texts not taken'));
  const router = Router();

  // Has to stand before the routes, since Express runs handlers in the order in which they were
  // added.
  router.use('/templates', onFailure({ success: false }), async (_req, _res, next) => {
    await seeded;
    next();
  });

  router.post('/templates/save', async (req, res) => {
    const body = recordOf(req.body);
    const name = textOf(body.name).trim();
    const graphNodes = listOf(body.graphNodes);
    if (!name) throw new Refusal(400, 'Template name is required');
    if (graphNodes.length === 0) throw new Refusal(400, 'No nodes to save');
    // The checked name and nodes come after the spread, so they replace what the request sent.
    const template = buildTemplate({ ...body, name, graphNodes });
    // Kept before the template is added: if this fails, no template appears in the list without
    // its texts.
    await ownTexts.keep(template.templateId, graphNodes, body.projectId);
    await store.addTemplates([template]);
    // Counted in the built template, not in the request: of two edges, one of them to an unknown
    // node, an edgeCount of 1 remains.
    const { templateId, nodeTemplates, edgeTemplates } = template;
    res.json({
      success: true,
      templateId,
      nodeCount: nodeTemplates.length,
      edgeCount: edgeTemplates.length,
    } satisfies TemplateSaved);
  });

  // Must come before the route with :templateId, which would otherwise take list for an id.
  router.get('/templates/list', async (_req, res) => {
    res.json({ success: true, templates: await store.listTemplates() } satisfies TemplateList);
  });

  router.get('/templates/:templateId', async ({ params }, res) => {
    const template = await store.getTemplate(params.templateId);
    if (!template) throw new Refusal(404, 'Template not found');
    res.json({ success: true, template: await ownTexts.addTo(template) } satisfies TemplateAnswer);
  });

  router.delete('/templates/:templateId', async ({ params }, res) => {
    // The route doesn't ask whether the template exists, so an unknown id gets the same answer as
    // a known one.
    await store.deleteTemplate(params.templateId);
    await ownTexts.forget(params.templateId);
    res.json({ success: true } satisfies TemplateDeleted);
  });

  return router;
}
