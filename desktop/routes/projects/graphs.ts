import { Router } from 'express';
import { validatePathId } from '../../../src/backend/base/paths/path-policy.js';
import type { GraphAnswer } from '../../../src/shared/graph/graph-answer.js';
import type { SavedGraph } from '../../../src/shared/graph/graph-records.js';
import { errorMessage, isRecord, recordOf } from '../../../src/shared/unknown-values.js';
import { Refusal, requireSafe } from '../../utils/system/http/refusal.js';
import type { ProjectRoutesContext } from './project-routes-context.js';

/** Loads and saves the graphs of the canvas. */
export function createGraphRoutes({
  memoryManager,
  debugLog,
}: Pick<ProjectRoutesContext, 'memoryManager' | 'debugLog'>) {
  const router = Router();

  router.get('/graph/:graphId', async (req, res) => {
    const graphId = requireSafe(validatePathId(req.params.graphId)).value;
    // Read first: a save in between must not make the graph pass for newer than it is.
    const savedAt = await memoryManager.readGraphSaveTime(graphId);
    // As the canvas has saved it.
    const graph = (await memoryManager.loadGraphDefinition(graphId)) as SavedGraph | null;
    if (graph) res.json({ graph, savedAt } satisfies GraphAnswer);
    else res.status(404).json({ error: 'Graph not found' });
  });

  router.post('/persist-graph', async (req, res) => {
    const { graphId, graph, isImported = false } = recordOf(req.body);
    if (!graphId || !isRecord(graph) || !graph.nodes || !graph.edges) {
      res.status(400).json({ error: 'graphId and graph object with nodes and edges are required.' });
      return;
    }
    const id = requireSafe(validatePathId(graphId)).value;
    try {
      await memoryManager.saveGraphDefinition(id, graph, Boolean(isImported));
      res.json({ success: true, message: `Graph ${id} saved to Memory Hub.` });
    } catch (error) {
      if (error instanceof Refusal) throw error;
      debugLog('[projects] graph not saved');
      res.status(500).json({ error: 'Failed to save graph', details: errorMessage(error) });
    }
  });

  router.get('/graphs/list', async (_req, res) => {
    try {
      res.json(await memoryManager.listGraphDefinitions());
    } catch (error) {
      if (error instanceof Refusal) throw error;
      debugLog('[projects] graphs not listed');
      res.status(500).json({ error: 'Failed to list graphs', details: errorMessage(error) });
    }
  });

  return router;
}
