import type { CanvasEdge, CanvasNode, NodeSize } from '#shared/graph/graph-records.js';
import { nodeLayoutSize } from './node-size.js';

export const LAYOUT_MARGIN = 40;

type GridOptions = {
  nodeSpacing: number;
  rankSpacing: number;
  maxRowWidth: number;
  measuredDimensions?: ReadonlyMap<string, NodeSize>;
};

/** The ids of the nodes, each after all that lead to it; what hangs in a cycle comes last. */
export function layoutOrder(nodes: CanvasNode[], edges: CanvasEdge[]): string[] {
  const incoming = new Map(nodes.map(({ id }) => [id, 0]));
  const successors = new Map<string, string[]>(nodes.map(({ id }) => [id, []]));
  for (const { source, target } of edges) {
    if (!incoming.has(source) || !incoming.has(target)) continue;
    incoming.set(target, incoming.get(target)! + 1);
    successors.get(source)!.push(target);
  }
  // A set keeps the order in which ids joined it, also those that join during the walk.
  const order = new Set(nodes.map(({ id }) => id).filter((id) => incoming.get(id) === 0));
  for (const id of order) {
    for (const successor of successors.get(id)!) {
      incoming.set(successor, incoming.get(successor)! - 1);
      if (incoming.get(successor) === 0) order.add(successor);
    }
  }
  for (const { id } of nodes) order.add(id);
  return [...order];
}

/** Fills rows from the left; about as many rows as columns. */
export function placeOnGrid(nodes: CanvasNode[], order: string[], options: GridOptions): CanvasNode[] {
  const columns = Math.max(2, Math.ceil(Math.sqrt(nodes.length)));
  const byId = new Map(nodes.map((node) => [node.id, node]));
  const positions = new Map<string, CanvasNode['position']>();
  let x = LAYOUT_MARGIN;
  let y = LAYOUT_MARGIN;
  let rowHeight = 0;
  let inRow = 0;
  for (const id of order) {
    const { width, height } = nodeLayoutSize(byId.get(id)!, options.measuredDimensions);
    if (inRow > 0 && (inRow === columns || x + width > LAYOUT_MARGIN + options.maxRowWidth)) {
      y += rowHeight + options.nodeSpacing;
      x = LAYOUT_MARGIN;
      rowHeight = 0;
      inRow = 0;
    }
    positions.set(id, { x, y });
    rowHeight = Math.max(rowHeight, height);
    x += width + options.rankSpacing;
    inRow++;
  }
  return nodes.map((node) => ({ ...node, position: positions.get(node.id) ?? node.position }));
}
