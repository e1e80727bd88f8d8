import type { CanvasNode, GraphViewport } from '#shared/graph/graph-records.js';
import { shownSize } from '../layout/node-size.js';

/** How far around the visible part the graph is ready, in parts of its size. */
const MARGIN = 0.5;

/** What is known of an element when a view is computed for it. */
export type Room = Pick<HTMLElement, 'clientWidth' | 'clientHeight'>;

export type Box = { left: number; top: number; right: number; bottom: number };

/** The part of the canvas that the user sees or may see in the next moment; without a margin, what they see. */
export function nearView({ x, y, zoom }: GraphViewport, room: Room, margin = MARGIN): Box {
  const { clientWidth: width, clientHeight: height } = room;
  return {
    left: (-width * margin - x) / zoom,
    top: (-height * margin - y) / zoom,
    right: (width * (1 + margin) - x) / zoom,
    bottom: (height * (1 + margin) - y) / zoom,
  };
}

export function boxOf(node: CanvasNode): Box {
  const { x, y } = node.position;
  const { width, height } = shownSize(node);
  return { left: x, top: y, right: x + width, bottom: y + height };
}

export function isSameView(a: GraphViewport, b: GraphViewport): boolean {
  return a.x === b.x && a.y === b.y && a.zoom === b.zoom;
}

/** The box around two others, such as that of an edge around its ends. */
export function surround(a: Box, b: Box): Box {
  return {
    left: Math.min(a.left, b.left),
    top: Math.min(a.top, b.top),
    right: Math.max(a.right, b.right),
    bottom: Math.max(a.bottom, b.bottom),
  };
}

export function overlap(a: Box, b: Box): boolean {
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}
