/*
 * Answers a GET request for a phrase with the matches found in project graphs. The query string is
 * read into plain values, a query that is too short gets an empty answer, and everything else goes
 * to searchProjectGraphs. While isOutside() is true, the matches pass a second check against the
 * graphs as memoryManager loads them, and the total is counted anew from what is left.
 */
import { Router } from 'express';
import type { GraphSearchAnswer, GraphSearchMatch } from '#shared/graph/graph-search.js';
import { createPhraseFilter } from '#shared/texts/folded-pattern.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { isOutside } from '#store/privacy/audience.js';
import { MIN_QUERY_LENGTH, searchProjectGraphs } from '../../utils/canvas/projects/project-graph-search.js';
import { onFailure } from '../../utils/system/http/refusal.js';
import type { ProjectRoutesContext } from './project-routes-context.js';

const DEFAULT_LIMIT = 50;
const MAX_LIMIT = 200;

/** Searches what was said in the flows of all projects. */
export function createGraphSearchRoute({
  memoryManager,
  projectIndexUtils,
  resolvedPaths,
}: Pick<ProjectRoutesContext, 'memoryManager' | 'projectIndexUtils' | 'resolvedPaths'>) {
  const router = Router();

  router.get('/projects/search-graphs', onFailure({ error: 'Failed to search graphs' }), async (req, res) => {
    const { q, limit, offset, scope, categoryId, currentProjectId, excludeCurrentProject } = req.query;
    const query = textOf(q).trim();
    // The length counts after trimming, so blanks cannot fill up a short query.
    if (query.length < MIN_QUERY_LENGTH) {
      res.json({ query, results: [], totalScanned: 0, totalMatches: 0 } satisfies GraphSearchAnswer);
      return;
    }
    const found = await searchProjectGraphs({
      query,
      limit: readLimit(limit),
      offset: Number.parseInt(textOf(offset), 10) || 0,
      scope: scope === 'category' ? 'category' : 'all',
      categoryId: textOf(categoryId),
      currentProjectId: textOf(currentProjectId),
      excludeCurrentProject: ['true', '1'].includes(textOf(excludeCurrentProject)),
      projectIndexUtils,
      memoryPath: resolvedPaths.memoryPath,
    });
    if (!isOutside()) return void res.json({ query, ...found } satisfies GraphSearchAnswer);
    // Later keys win in the spread below, so these results and their count replace those of the
    // search.
    const results = await pickTold(found.results, query);
    // The number of all would tell which words stand in private texts.
    res.json({ query, ...found, results, totalMatches: results.length } satisfies GraphSearchAnswer);
  });

  return router;

  /** Only what stands there also for whoever asks. */
  async function pickTold(matches: readonly GraphSearchMatch[], query: string): Promise<GraphSearchMatch[]> {
    const graphs = new Map<string, JsonRecord[]>();
    // Several matches can lie in one graph; the Set loads each graph once.
    for (const graphId of new Set(matches.map((match) => match.graphId))) {
      const graph = recordOf(await memoryManager.loadGraphDefinition(graphId));
      graphs.set(graphId, listOf(graph.nodes).filter(isRecord));
    }
    const isIn = createPhraseFilter(query);
    return matches.filter(({ graphId, nodeId, field }) => {
      // The loop above has set an entry for each graphId in matches, so get finds one here.
      const node = graphs.get(graphId)!.find(({ id }) => id === nodeId);
      return isIn(textOf(recordOf(node?.data)[field]));
    });
  }
}

function readLimit(value: unknown): number {
  const limit = Number.parseInt(textOf(value), 10);
  // A limit such as "abc" parses to NaN, and NaN >= 1 is false, so it gets 50, as 0 and -3 do; 500
  // is cut to 200.
  return limit >= 1 ? Math.min(MAX_LIMIT, limit) : DEFAULT_LIMIT;
}
