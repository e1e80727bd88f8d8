import { Router } from 'express';
import { createWorkQueue } from '#base/files/work-queue.js';
import { validatePathId } from '#base/paths/path-policy.js';
import type { GraphAnswer } from '#shared/graph/graph-answer.js';
import type { SavedGraph } from '#shared/graph/graph-records.js';
import { isOutdated, type Saves } from '#shared/graph/known-saves.js';
import { CHAT_RESPONSE_TYPES, QUESTION_TYPES } from '#shared/graph/node-families.js';
import { isRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { onFailure, Refusal, requireSafe } from '../../utils/system/http/refusal.js';
import type { ProjectRoutesContext } from './project-routes-context.js';
import { createReplacedGraphs } from './replaced-graphs.js';

/** Loads and saves the graphs of the canvas. */
export function createGraphRoutes({
  memoryManager,
  projectIndexUtils,
}: Pick<ProjectRoutesContext, 'memoryManager'> & {
  projectIndexUtils: Pick<ProjectRoutesContext['projectIndexUtils'], 'loadProjectsIndex'>;
}) {
  const router = Router();
  /** What the stored graphs know of. */
  const latestSaves = new Map<string, Saves>();
  const replaced = createReplacedGraphs((id) => memoryManager.readGraphSaveTime(id));
  /** In the midst of a save, the file would pass for replaced. */
  const turns = createWorkQueue();
  /** The nodes with messages that each canvas had when it was last read or saved. */
  const messages = new Map<string, ReadonlySet<string>>();

  /** What was made from a message that the user has deleted here would else still be told to models. */
  async function noteMessages(graphId: string, graph: unknown): Promise<void> {
    const now = listMessageNodes(graph);
    const isAnyGone = [...(messages.get(graphId) ?? [])].some((id) => !now.has(id));
    messages.set(graphId, now);
    if (isAnyGone) await memoryManager.tellDeleted({ conversations: new Set([graphId]) });
  }

  router.get('/graph/:graphId', async (req, res) => {
    const graphId = requireSafe(validatePathId(req.params.graphId)).value;
    // Read first: a save in between must not make the graph pass for newer than it is.
    const { savedAt, foreignSave } = await turns.run(graphId, () => replaced.look(graphId));
    // As the canvas has saved it.
    const graph = (await memoryManager.loadGraphDefinition(graphId)) as SavedGraph | null;
    if (!graph) throw new Refusal(404, 'Graph not found');
    if (!messages.has(graphId)) messages.set(graphId, listMessageNodes(graph));
    // Whoever saves next shows by this that they know it.
    if (foreignSave) graph.saves = { ...graph.saves, [foreignSave]: 1 };
    res.json({ graph, savedAt } satisfies GraphAnswer);
  });

  router.post('/persist-graph', onFailure({ error: 'Failed to save graph' }), async (req, res) => {
    const { graphId, graph, isImported = false } = recordOf(req.body);
    if (!graphId || !isRecord(graph) || !Array.isArray(graph.nodes) || !Array.isArray(graph.edges)) {
      throw new Refusal(400, 'graphId and graph object with nodes and edges are required.');
    }
    const id = requireSafe(validatePathId(graphId)).value;
    // A window that still shows it would bring it back.
    if ((await memoryManager.wasGraphDeleted(id)) && !(await isOfProject(id)))
      throw new Refusal(410, 'This canvas was deleted');
    // Written by the canvas alone, which compares them in the same way.
    const saves = isRecord(graph.saves) ? (graph.saves as Saves) : null;
    await turns.run(id, async () => {
      const latest = latestSaves.get(id);
      // A window that was reloaded may have left a request behind, and has saved more since.
      if (saves && latest && isOutdated(saves, latest))
        throw new Refusal(409, 'A newer version of this canvas is stored');
      const file = await replaced.look(id);
      if (saves && file.foreignSave && !saves[file.foreignSave])
        throw new Refusal(412, 'This canvas was changed outside Kestrelbay or on another computer');
      if (saves) latestSaves.set(id, saves);
      try {
        await memoryManager.saveGraphDefinition(id, graph, Boolean(isImported));
      } catch (error) {
        latestSaves.delete(id);
        throw error;
      }
      await replaced.noteSave(id, file);
    });
    await noteMessages(id, graph);
    res.json({ success: true, message: `Graph ${id} saved to Memory Hub.` });
  });

  router.get('/graphs/list', onFailure({ error: 'Failed to list graphs' }), async (_req, res) => {
    res.json(await memoryManager.listGraphDefinitions());
  });

  async function isOfProject(graphId: string): Promise<boolean> {
    const { projects } = await projectIndexUtils.loadProjectsIndex();
    return projects.some(({ primaryGraphId }) => primaryGraphId === graphId);
  }

  return router;
}

function listMessageNodes(graph: unknown): ReadonlySet<string> {
  const nodes = listOf(recordOf(graph).nodes).map(recordOf);
  const spoken = nodes.filter(({ type, data }) => {
    const { userMessage, content } = recordOf(data);
    return QUESTION_TYPES.has(textOf(type)) ? userMessage : CHAT_RESPONSE_TYPES.has(textOf(type)) && content;
  });
  return new Set(spoken.map(({ id }) => textOf(id)));
}
