import type { CanvasNode } from '#shared/graph/graph-records.js';
import { listOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';

// The turns that a memo stands for are marked as bypassed in the graph, which all branches share.

/** Nodes as a model is told them together: where no memo stands for a turn, it is told itself. */
export function wakeTurns(told: CanvasNode[], all: CanvasNode[]): CanvasNode[] {
  const [inMemos, inMemosHere] = [listReplaced(all), listReplaced(told)];
  return told.map((node) =>
    inMemos.has(node.id) && !inMemosHere.has(node.id) ? setBypassed(node, false) : node,
  );
}

/** The turns that no memo stands for any more once the given nodes are gone. */
export function findFreedTurns(all: CanvasNode[], gone: ReadonlySet<string>): ReadonlySet<string> {
  const left = listReplaced(all.filter(({ id }) => !gone.has(id)));
  const freed = listReplaced(all.filter(({ id }) => gone.has(id)));
  return new Set(
    all.filter(({ id, data }) => data.bypassed && freed.has(id) && !left.has(id)).map(({ id }) => id),
  );
}

export function setBypassed(node: CanvasNode, bypassed: boolean): CanvasNode {
  return Boolean(node.data.bypassed) === bypassed ? node : { ...node, data: { ...node.data, bypassed } };
}

/** From now on the user decides whether any model is told of a node. */
export function takeFromMemos(canvas: CanvasOps, nodeId: string): void {
  for (const { id, data } of canvas.getNodes()) {
    const replaced = listOf(data.replacesNodes);
    if (!replaced.includes(nodeId)) continue;
    canvas.updateNodeData(id, { replacesNodes: replaced.filter((other) => other !== nodeId) });
  }
}

/** By their ids, the turns that memos stand for. */
export function listReplaced(nodes: CanvasNode[]): ReadonlySet<unknown> {
  return new Set(nodes.flatMap(({ data }) => listOf(data.replacesNodes)));
}
