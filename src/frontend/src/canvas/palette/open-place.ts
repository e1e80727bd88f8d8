import type { CanvasNode } from '../../../../shared/graph/graph-records.js';
import type { CanvasOps, Point } from '../controller/canvas-ops.js';
import { boxOf, overlap, surround } from '../surface/near-view.js';

const GAP = 40;

/** Adds a node where it covers no other, as near to its position as possible, and brings it into sight. */
export function addInOpenPlace(canvas: CanvasOps, node: CanvasNode): void {
  const position = findOpenPlace(canvas, node);
  canvas.setNodes((nodes) => [...nodes, { ...node, position }]);
  canvas.followCenter(position.x, position.y, 'new-node', node.id);
}

/** Right of what is in the way or below it, where there is room at the latest behind all nodes. */
export function findOpenPlace(canvas: Pick<CanvasOps, 'getNodes'>, node: CanvasNode): Point {
  // A node that has only just come grows to its usual size, as images do.
  const taken = canvas
    .getNodes()
    .map((node) => surround(boxOf(node), boxOf({ ...node, measured: undefined })));
  const distance = ({ x, y }: Point) => Math.hypot(x - node.position.x, y - node.position.y);
  let places = [node.position];
  for (;;) {
    const nearest = places.reduce((a, b) => (distance(b) < distance(a) ? b : a));
    const box = boxOf({ ...node, position: nearest });
    const other = taken.find((other) => overlap(box, other));
    if (!other) return nearest;
    // Several ways lead to one place.
    places = places.filter(({ x, y }) => x !== nearest.x || y !== nearest.y);
    places.push({ x: other.right + GAP, y: nearest.y }, { x: nearest.x, y: other.bottom + GAP });
  }
}
