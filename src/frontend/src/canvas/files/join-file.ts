import type { CanvasNode } from '#shared/graph/graph-records.js';
import { CHAT_INPUT_TYPES } from '#shared/graph/node-families.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps, Point } from '../controller/canvas-ops.js';
import { changeForUser } from '../controller/user-changes.js';
import { boxOf } from '../surface/near-view.js';

/** About as far as one sees. Whoever puts a file farther away keeps it for something else. */
const REACH = 1000;

/** Adds what shows a file. A message takes it along: the given one, if not null, else the nearest that can still be written. */
export function addFileNode(canvas: CanvasOps, node: CanvasNode, message?: CanvasNode | null): void {
  changeForUser(canvas, () => {
    canvas.setNodes((nodes) => [...nodes, node]);
    joinToMessage(canvas, node, message);
  });
}

/** Without a message near it, the node stays for itself; so does one that leads somewhere already. */
export function joinToMessage(
  canvas: CanvasOps,
  node: CanvasNode,
  message: CanvasNode | null = findMessageNear(canvas, node.position),
): void {
  if (!message || canvas.getEdges().some(({ source }) => source === node.id)) return;
  const edge = {
    id: `edge-${node.id}-${message.id}`,
    source: node.id,
    target: message.id,
    type: 'default',
  };
  canvas.setEdges((edges) => [...edges, edge]);
}

/** Whether the node is a message that can still be changed. */
export function isOpenMessage({ type = '', data }: CanvasNode): boolean {
  return CHAT_INPUT_TYPES.has(type) && !['processing', 'sent'].includes(textOf(data.interactionState));
}

/** Null where the user is not about to write. */
export function findMessageNear(canvas: CanvasOps, { x, y }: Point): CanvasNode | null {
  const distance = (node: CanvasNode) => {
    const { left, top, right, bottom } = boxOf(node);
    return Math.hypot(Math.max(left - x, 0, x - right), Math.max(top - y, 0, y - bottom));
  };
  const near = canvas.getNodes().filter((node) => isOpenMessage(node) && distance(node) < REACH);
  return near.sort((a, b) => distance(a) - distance(b))[0] ?? null;
}
