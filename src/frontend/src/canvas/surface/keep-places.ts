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
      keepWayBack(canvas, () => restorePlaces(canvas, before));
    },
  };
}
