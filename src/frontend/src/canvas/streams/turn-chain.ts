import type { CanvasNode } from '../../../../shared/graph/graph-records.js';
import type { CanvasOps, Point } from '../controller/canvas-ops.js';
import { createChainEdge } from '../results/chain-edge.js';
import type { ChainEnd } from '../results/side-nodes.js';

export type TurnChain = ReturnType<typeof createTurnChain>;

export type NewNode = Omit<CanvasNode, 'position'>;

/** The nodes of one turn: a row that begins at the input node, each node joined to the one before. */
export function createTurnChain(canvas: CanvasOps, inputNode: CanvasNode, colour: string) {
  const { y } = inputNode.position;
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
    canvas.setNodes((nodes) => [...nodes, { ...node, position }]);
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

  return { y, getEnd, getLast, add, moveTo };
}
