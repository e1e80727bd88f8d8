import type { CanvasNode } from '../../../../shared/graph/graph-records.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { boxOf } from '../surface/near-view.js';

const USUAL_WIDTH = 520;
const NARROWEST = 420;
const TALLEST_MESSAGE = 470;
const GAP = 40;

/** In pixels; long texts get more room. */
export function messageWidth(text: string, widest = 840): number {
  return Math.min(widest, USUAL_WIDTH + Math.floor(Math.max(0, text.length - 240) / 3));
}

/** A long message widens its input node, but over none that stands beside it. */
export function sentMessageWidth(node: CanvasNode, message: string, nodes: CanvasNode[]): number {
  const { left, top, right } = boxOf(node);
  const inTheWay = nodes
    .map(boxOf)
    .filter((other) => other.left >= right && other.top < top + TALLEST_MESSAGE && other.bottom > top)
    .map((other) => other.left - GAP - left);
  return Math.max(USUAL_WIDTH, Math.min(messageWidth(message), ...inTheWay));
}

/** Changes how wide a node is shown, also where its creator has fixed a size. */
export function withWidth(node: CanvasNode, width: number): CanvasNode {
  const style = { ...node.style, width };
  return node.width === undefined ? { ...node, style } : { ...node, style, width };
}

/** How much room a node takes, also when it has not been on a screen yet. */
export function spacingWidth(canvas: CanvasOps, node: CanvasNode | undefined): number {
  if (!node) return NARROWEST;
  // Imported graphs hold sizes such as "100%".
  const styled = Number(node.style?.width) || 0;
  return Math.max(canvas.measure(node.id)?.width ?? 0, styled, NARROWEST);
}
