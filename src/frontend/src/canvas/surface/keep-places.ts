import type { OnNodeDrag } from '@xyflow/react';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import type { CanvasOps, Point } from '../controller/canvas-ops.js';
import { keepWayBack, restorePlaces } from '../controller/way-back.js';

/** Nodes that the user drags can be put back. */
export function keepPlaces(
  canvas: CanvasOps,
): Record<'onNodeDragStart' | 'onNodeDragStop', OnNodeDrag<CanvasNode>> {
  let places: ReadonlyMap<string, Point> = new Map();
  return {
    onNodeDragStart(_event, _node, nodes) {
      places = new Map(nodes.map(({ id }) => [id, canvas.getNode(id)?.position ?? { x: 0, y: 0 }]));
    },
    onNodeDragStop() {
      const before = places;
      const known = new Set(canvas.getNodes().map(({ id }) => id));
      keepWayBack(canvas, () => restorePlaces(canvas, before, known));
    },
  };
}

/** Gives a node that the user resizes its size back, which may be that of its content. */
export function keepSize(canvas: CanvasOps, nodeId: string) {
  let before: CanvasNode | undefined;
  return {
    onResizeStart() {
      before = canvas.getNode(nodeId);
    },
    onResizeEnd() {
      const after = canvas.getNode(nodeId);
      if (!before || !after) return;
      const { position, width, height, style } = before;
      // A click on the frame resizes nothing.
      if (width === after.width && height === after.height) return;
      const [x, y] = [position.x - after.position.x, position.y - after.position.y];
      const resize = (node: CanvasNode) => ({
        ...node,
        width,
        height,
        style,
        position: { x: node.position.x + x, y: node.position.y + y },
      });
      keepWayBack(canvas, () =>
        canvas.setNodes((nodes) => nodes.map((node) => (node.id === nodeId ? resize(node) : node))),
      );
    },
  };
}
