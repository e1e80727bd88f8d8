import type { CanvasNode, NodeSize } from '#shared/graph/graph-records.js';
import { GAP_BELOW } from '#shared/graph/talk-column.js';
import type { CanvasOps, Point } from '../controller/canvas-ops.js';
import { type Box, boxOf, overlap } from '../surface/near-view.js';

/** Between a node and what follows it, and between two ways in which a conversation goes on. */
export const TALK_GAP = { below: GAP_BELOW, beside: 64 };

const START: Point = { x: 100, y: 100 };

type Graph = Pick<CanvasOps, 'getNodes'>;

/**
 * Conversations are read downwards: what follows a node stands below it. Where something stands there already, such as an
 * earlier answer, the new node begins a column of its own beside it, on the side where that is nearer.
 */
export function placeBelow(canvas: Graph, node: CanvasNode, size: NodeSize): Point {
  const { left, bottom } = boxOf(node);
  return placeInColumn(canvas, { x: left, y: bottom + TALK_GAP.below }, size);
}

/** For something that is told again: level with the first time, in a column of its own. */
export function placeBeside(canvas: Graph, node: CanvasNode, size: NodeSize): Point {
  const { left, top } = boxOf(node);
  return placeInColumn(canvas, { x: left, y: top }, size);
}

/** For the beginning of a conversation, beside those that are there. */
export function placeFirst(canvas: Graph, size: NodeSize): Point {
  return placeInColumn(canvas, START, size, ['right']);
}

type Side = 'right' | 'left';

function placeInColumn(
  canvas: Graph,
  { x, y }: Point,
  { width, height }: NodeSize,
  sides: Side[] = ['right', 'left'],
): Point {
  const taken = canvas.getNodes().map(boxOf);
  const place = { left: x, top: y, right: x + width, bottom: y + height };
  if (!taken.some((box) => overlap(box, place))) return { x, y };
  // The conversation goes on there, so nothing may stand below either.
  const columns = sides.map((side) => findFreeColumn({ ...place, bottom: Number.POSITIVE_INFINITY }, side));
  return { x: columns.reduce((a, b) => (Math.abs(b - x) < Math.abs(a - x) ? b : a)), y };

  function findFreeColumn(column: Box, side: Side): number {
    const inTheWay = taken.find((box) => overlap(box, column));
    if (!inTheWay) return column.left;
    const left =
      side === 'right' ? inTheWay.right + TALK_GAP.beside : inTheWay.left - TALK_GAP.beside - width;
    return findFreeColumn({ ...column, left, right: left + width }, side);
  }
}
