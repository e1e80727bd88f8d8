import { Router } from 'express';
import type { GraphSearchAnswer } from '#shared/graph/graph-search.js';
import { textOf } from '#shared/values/unknown-values.js';
import { MIN_QUERY_LENGTH, searchProjectGraphs } from '../../utils/canvas/projects/project-graph-search.js';
import { onFailure } from '../../utils/system/http/refusal.js';
import type { ProjectRoutesContext } from './project-routes-context.js';

const DEFAULT_LIMIT = 50;
const MAX_LIMIT = 200;

/** Searches what was said in the flows of all projects. */
export function createGraphSearchRoute({
  projectIndexUtils,
  resolvedPaths,
}: Pick<ProjectRoutesContext, 'projectIndexUtils' | 'resolvedPaths'>) {
  const router = Router();

  router.get('/projects/search-graphs', onFailure({ error: 'Failed to search graphs' }), async (req, res) => {
    const { q, limit, scope, categoryId, currentProjectId, excludeCurrentProject } = req.query;
    const query = textOf(q).trim();
    if (query.length < MIN_QUERY_LENGTH) {
      res.json({ query, results: [], totalScanned: 0, totalMatches: 0 } satisfies GraphSearchAnswer);
      return;
    }
    const found = await searchProjectGraphs({
      query,
      limit: readLimit(limit),
      scope: scope === 'category' ? 'category' : 'all',
      categoryId: textOf(categoryId),
      currentProjectId: textOf(currentProjectId),
      excludeCurrentProject: ['true', '1'].includes(textOf(excludeCurrentProject)),
      projectIndexUtils,
      memoryPath: resolvedPaths.memoryPath,
    });
    res.json({ query, ...found } satisfies GraphSearchAnswer);
  });

  return router;
}

function readLimit(value: unknown): number {
  const limit = Number.parseInt(textOf(value), 10);
  return limit >= 1 ? Math.min(MAX_LIMIT, limit) : DEFAULT_LIMIT;
}
