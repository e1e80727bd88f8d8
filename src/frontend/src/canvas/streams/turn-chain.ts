import type { CanvasNode } from '../../../../shared/graph/graph-records.js';
import type { CanvasOps, Point } from '../controller/canvas-ops.js';
import { createChainEdge } from '../results/chain-edge.js';
import type { ChainEnd } from '../results/side-nodes.js';

export type TurnChain = ReturnType<typeof createTurnChain>;

export type NewNode = Omit<CanvasNode, 'position'>;

/** Of a node that has no size of its own yet. */
const USUAL_SIZE = { width: 420, height: 400 };
const GAP = 40;

/**
 * The nodes of one turn, each joined to the one before. They stand in a row with the input node, or in one below it where
 * others stand already: an earlier try, another model's answer, or the user's own nodes.
 */
export function createTurnChain(
  canvas: CanvasOps,
  { inputNode, colour, turnId }: { inputNode: CanvasNode; colour: string; turnId: string },
) {
  let { y } = inputNode.position;
  const nodeIds = [inputNode.id];
  let lastX = inputNode.position.x;

  /** Where the next node hangs. The user may have moved or deleted nodes since they were added. */
  function getEnd(): ChainEnd {
    const nodeId = nodeIds.findLast((id) => canvas.getNode(id)) ?? inputNode.id;
    return { nodeId, x: getLast()?.position.x ?? lastX, y };
  }

  function getLast(): CanvasNode | undefined {
    return canvas.getNode(nodeIds.at(-1)!);
  }

  function add(node: NewNode, position: Point): void {
    const { nodeId } = getEnd();
    const { width, height } = { ...USUAL_SIZE, ...node.style };
    const freeY = canvas.findFreeY(position.x, position.y, width, height, GAP);
    y += freeY - position.y;
    const placed = { ...node, data: { ...node.data, turnId }, position: { x: position.x, y: freeY } };
    canvas.setNodes((nodes) => [...nodes, placed]);
    if (canvas.getNode(nodeId)) {
      canvas.setEdges((edges) => [...edges, createChainEdge(nodeId, node.id, colour)]);
    }
    moveTo({ nodeId: node.id, x: position.x });
  }

  /** Goes on from a node that was added by other means. */
  function moveTo({ nodeId, x }: Pick<ChainEnd, 'nodeId' | 'x'>): void {
    nodeIds.push(nodeId);
    lastX = x;
  }

  return {
    /** Of the row. */
    get y() {
      return y;
    },
    getEnd,
    getLast,
    add,
    moveTo,
  };
}
