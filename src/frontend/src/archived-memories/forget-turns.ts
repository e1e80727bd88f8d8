import { sendJson } from '#lib/server/api.js';
import { attempt } from '#lib/server/use-attempts.js';
import { showToast } from '#lib/window/toast.js';
import { findTurns } from '#shared/graph/find-turns.js';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import type { ForgottenTurns } from '#shared/memory/past-conversations.js';
import type { CanvasOps } from '../canvas/controller/canvas-ops.js';
import { isUnderWay } from '../canvas/controller/interrupted-turns.js';
import { untilTurnsRest } from '../canvas/controller/running-turns.js';

type Graph = { nodes: CanvasNode[]; edges: CanvasEdge[] };

/**
 * Has memory follow when the user deletes a question or its answer on a canvas, or models would still be told of it. To be called
 * while the nodes are there; returns what has memory follow when they come back, or null where nothing was said in them.
 */
export function forgetTurns(canvas: CanvasOps, nodeIds: readonly string[]): (() => Promise<void>) | null {
  const { graphId } = canvas;
  const [nodes, edges] = [canvas.getNodes(), canvas.getEdges()];
  const deleted = new Set(nodeIds);
  let turnIds = listGone({ nodes, edges }, (id) => !deleted.has(id));
  if (turnIds.length === 0) return null;
  const path = `/api/past-conversations/${encodeURIComponent(graphId)}/turns`;
  const forgetting = attempt('Deleted here, but your memory still has it', async () => {
    const { isKept } = await sendJson<ForgottenTurns>('POST', `${path}/forget`, { turnIds });
    if (isKept) showToast('Your memory keeps what a canvas still shows.', 6000);
  });

  async function remember(isBack: (turnId: string) => boolean = () => true): Promise<void> {
    await forgetting;
    const back = turnIds.filter(isBack);
    // Once for each deletion: memory counts them, since a turn may be deleted in several steps.
    turnIds = turnIds.filter((id) => !back.includes(id));
    if (back.length === 0) return;
    await attempt('Your memory of it could not be brought back', () =>
      sendJson('POST', `${path}/remember`, { turnIds: back }),
    );
  }

  /** More of an answer may come after its first part was deleted. */
  async function rememberShown(): Promise<void> {
    await untilTurnsRest(graphId);
    const all = { nodes: [...nodes, ...canvas.getNodes()], edges };
    const gone = listGone(all, (id) => canvas.getNode(id) !== undefined);
    await remember((id) => !gone.includes(id));
  }

  if (nodes.some((node) => deleted.has(node.id) && isUnderWay(node))) void rememberShown();
  return () => remember();
}

/** The turns of which the question or the whole answer is not there. */
function listGone(graph: Graph, isThere: (nodeId: string) => boolean): string[] {
  return [...findTurns(graph)].flatMap(([id, { question, answers }]) => {
    const isQuestionGone = question !== undefined && !isThere(question);
    return isQuestionGone || (answers.length > 0 && !answers.some(isThere)) ? id : [];
  });
}
