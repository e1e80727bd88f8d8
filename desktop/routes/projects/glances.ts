/*
 * Serves one route, for the user only, that answers with a glance at each project in which
 * something was said.
 */
import { Router } from 'express';
import { createProjectGlances } from '../../utils/canvas/projects/project-glances.js';
import { forUserOnly } from '../../utils/system/http/for-user-only.js';
import { onFailure } from '../../utils/system/http/refusal.js';
import type { ProjectRoutesContext } from './project-routes-context.js';

/** What was said last in each project, for lists of them. */
export function createGlanceRoute({
  projectIndexUtils,
  resolvedPaths,
}: Pick<ProjectRoutesContext, 'projectIndexUtils' | 'resolvedPaths'>) {
  // Made once with the router and not per request, so whatever the reader holds on to is shared by
  // all requests.
  const readGlances = createProjectGlances({ projectIndexUtils, memoryPath: resolvedPaths.memoryPath });
  return Router().get(
    '/projects/glances',
    forUserOnly,
    onFailure({ error: 'Failed to read the projects' }),
    async (_req, res) => {
      res.json(await readGlances());
    },
  );
}
