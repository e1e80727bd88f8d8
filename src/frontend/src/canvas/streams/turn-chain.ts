import type { CanvasNode } from '#shared/graph/graph-records.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { keepAway } from '../controller/deleted-parts.js';
import { shownSize } from '../layout/node-size.js';
import { placeBelow } from '../layout/place-in-talk.js';
import { createChainEdge } from '../results/chain-edge.js';

export type TurnChain = ReturnType<typeof createTurnChain>;

export type NewNode = Omit<CanvasNode, 'position'>;

/** The nodes of one turn, each joined to the one before and below it. */
export function createTurnChain(
  canvas: CanvasOps,
  { inputNode, colour, turnId }: { inputNode: CanvasNode; colour: string; turnId: string },
) {
  const nodeIds = [inputNode.id];

  /** Where the next node hangs. The user may have deleted nodes since they were added. */
  function getEnd(): CanvasNode | undefined {
    for (const id of nodeIds.toReversed()) {
      const node = canvas.getNode(id);
      if (node) return node;
    }
    return undefined;
  }

  function add(node: NewNode, edgeColour = colour): void {
    const end = getEnd();
    const data = { ...node.data, turnId };
    nodeIds.push(node.id);
    const there = canvas.getNode(node.id);
    if (there) {
      // Another window has played the same answer, and the user may have written on below it.
      if (!there.data.userMessage) canvas.updateNodeData(node.id, data);
      return;
    }
    if (keepAway(canvas, inputNode, { ...node, data })) return;
    const size = shownSize({ ...node, position: inputNode.position });
    const position = placeBelow(canvas, end ?? inputNode, size);
    canvas.setNodes((nodes) => [...nodes, { ...node, data, position }]);
    if (end) canvas.setEdges((edges) => [...edges, createChainEdge(end.id, node.id, edgeColour)]);
  }

  return { getEnd, add };
}
