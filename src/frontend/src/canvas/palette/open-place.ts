import type { CanvasNode } from '#shared/graph/graph-records.js';
import type { CanvasOps, Point } from '../controller/canvas-ops.js';
import { changeForUser } from '../controller/user-changes.js';
import { type Box, boxOf, overlap, surround } from '../surface/near-view.js';
import { isTalk } from '../surface/questions.js';

const GAP = 40;

/**
 * Adds a node where it covers no other, as near to its position as possible, and brings it into sight. It stands beside
 * conversations, never below them: their next answer would have to go around it.
 */
export function addInOpenPlace(canvas: CanvasOps, node: CanvasNode, { isAsked } = { isAsked: true }): void {
  const position = findOpenPlace(canvas, node, { isBesideTalk: true });
  changeForUser(canvas, () => canvas.setNodes((nodes) => [...nodes, { ...node, position }]));
  canvas.showNode(node.id, { isAsked });
}

/** Right of what is in the way or below it, where there is room at the latest behind all nodes. */
export function findOpenPlace(
  canvas: Pick<CanvasOps, 'getNodes'>,
  node: CanvasNode,
  { isBesideTalk = false } = {},
): Point {
  const taken = canvas.getNodes().map((node) => {
    // A node that has only just come grows to its usual size, as images do.
    const box = surround(boxOf(node), boxOf({ ...node, measured: undefined }));
    return withRoomToGoOn(node, box);
  });
  const distance = ({ x, y }: Point) => Math.hypot(x - node.position.x, y - node.position.y);
  let places = [node.position];
  for (;;) {
    const nearest = places.reduce((a, b) => (distance(b) < distance(a) ? b : a));
    const box = withRoomToGoOn(node, boxOf({ ...node, position: nearest }));
    const other = taken.find((other) => overlap(box, other));
    if (!other) return nearest;
    // Several ways lead to one place.
    places = places.filter(({ x, y }) => x !== nearest.x || y !== nearest.y);
    places.push({ x: other.right + GAP, y: nearest.y }, { x: nearest.x, y: other.bottom + GAP });
  }

  function withRoomToGoOn(node: CanvasNode, box: Box): Box {
    return isBesideTalk && isTalk(node) ? { ...box, bottom: Number.POSITIVE_INFINITY } : box;
  }
}
