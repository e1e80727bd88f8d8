import { sendJson } from '#lib/server/api.js';
import { attempt } from '#lib/server/use-attempts.js';
import { findTurns } from '#shared/graph/find-turns.js';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import type { TurnMemories } from '#shared/memory/past-conversations.js';
import type { CanvasOps } from '../canvas/controller/canvas-ops.js';
import { isUnderWay } from '../canvas/controller/interrupted-turns.js';
import { untilTurnsRest } from '../canvas/controller/running-turns.js';
import { bringBack, moveToArchive } from './change-archive.js';

type Graph = { nodes: CanvasNode[]; edges: CanvasEdge[] };

async function findMemories(graphId: string, turnIds: readonly string[]): Promise<string[]> {
  const path = `/api/past-conversations/${encodeURIComponent(graphId)}/turns`;
  return (await sendJson<TurnMemories>('POST', path, { turnIds })).ids;
}

/**
 * Has memory follow when the user deletes a question or its answer on a canvas, or models would still be told of it. To be called
 * while the nodes are there; returns what brings it back with them.
 */
export function forgetTurns(canvas: CanvasOps, nodeIds: readonly string[]): () => Promise<void> {
  const { graphId } = canvas;
  const [nodes, edges] = [canvas.getNodes(), canvas.getEdges()];
  const deleted = new Set(nodeIds);
  const turnIds = listGone({ nodes, edges }, (id) => !deleted.has(id));
  let ids: string[] = [];
  const forgetting =
    turnIds.length > 0 &&
    attempt('Deleted here, but your memory still has it', async () => {
      // At once: what early versions have remembered is known by the nodes, which the saved canvas still has.
      ids = await findMemories(graphId, turnIds);
      if (nodes.some((node) => deleted.has(node.id) && isUnderWay(node))) {
        // What was answered until now is remembered once the answer has ended. More of it may be shown by then.
        await untilTurnsRest(graphId);
        const all = { nodes: [...nodes, ...canvas.getNodes()], edges };
        const gone = new Set(listGone(all, (id) => canvas.getNode(id) !== undefined));
        ids = await findMemories(
          graphId,
          turnIds.filter((id) => gone.has(id)),
        );
      }
      if (ids.length > 0) await moveToArchive(ids);
    });
  return async () => {
    await forgetting;
    if (ids.length > 0) await attempt('Your memory of it could not be brought back', () => bringBack(ids));
  };
}

/** The turns of which the question or the whole answer is not there. */
function listGone(graph: Graph, isThere: (nodeId: string) => boolean): string[] {
  return [...findTurns(graph)].flatMap(([id, { question, answers }]) => {
    const isQuestionGone = question !== undefined && !isThere(question);
    return isQuestionGone || (answers.length > 0 && !answers.some(isThere)) ? id : [];
  });
}
