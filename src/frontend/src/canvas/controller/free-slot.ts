import type { CanvasNode, NodeSize } from '#shared/graph/graph-records.js';
import { shownSize } from '../layout/node-size.js';

/** The first y from `preferredY` downwards, in steps of the box, at which the box covers no node. */
export function findFreeY(
  nodes: CanvasNode[],
  { x, preferredY, width, height, gap }: NodeSize & { x: number; preferredY: number; gap: number },
): number {
  const inColumn = nodes
    .map((node) => ({ ...node.position, ...shownSize(node) }))
    .filter((other) => other.x < x + width && x < other.x + other.width);
  let y = preferredY;
  while (inColumn.some((other) => other.y < y + height && y < other.y + other.height)) y += height + gap;
  return y;
}
