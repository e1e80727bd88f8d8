/*
 * Carries out single changes to the graph that the assistant asks for through window events. Nodes
 * she names are looked up first, and an unknown one throws before anything has changed, with a
 * message meant for her. Moves and placed additions are made inside `changeForUser`, while
 * removals and connections go through the shared functions for them. The helpers for free ids and
 * for placing are exported, so that other handlers can add nodes by the same rules.
 */
import { showToast } from '#lib/window/toast.js';
import type { WindowEvents } from '#lib/window/window-events.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { randomId } from '#shared/values/random-id.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { changeForUser, removeNodes } from '../../controller/user-changes.js';
import { addInOpenPlace } from '../../palette/open-place.js';
import { connectNodes } from '../../surface/connect-nodes.js';

// Single changes that the assistant makes to the graph. She may name nodes that are gone by now, and is told so.

export function addNote(
  canvas: CanvasOps,
  { nodeId = '', content, x, y, source }: WindowEvents['kestrelbay:lumora-canvas-add-note'],
): void {
  // Text of nothing but spaces is refused, but otherwise it is kept as it came, untrimmed.
  const text = textOf(content);
  if (!text.trim()) throw new Error('The note has no text.');
  const node = { type: 'textContextBlock', data: { label: 'Note', content: text, source } };
  addPlaced(canvas, { ...node, id: freeId(canvas, nodeId, 'note') }, { x, y });
  showToast('Lumora added a note', 2500);
}

export function connectByAssistant(
  canvas: CanvasOps,
  { sourceId, targetId }: WindowEvents['kestrelbay:lumora-canvas-connect'],
): void {
  // Both ends are looked up before connecting, so a missing one leaves no half-made connection.
  const [source, target] = [requireNode(canvas, sourceId).id, requireNode(canvas, targetId).id];
  connectNodes(canvas)({ source, target, sourceHandle: null, targetHandle: null });
}

export function moveNode(
  canvas: CanvasOps,
  { nodeId, x, y }: WindowEvents['kestrelbay:lumora-canvas-move'],
): void {
  const { id, position } = requireNode(canvas, nodeId);
  // A coordinate that is no finite number keeps its old value, so a node can be moved along one
  // axis alone.
  const place = { x: numberOr(x, position.x), y: numberOr(y, position.y) };
  changeForUser(canvas, () =>
    canvas.setNodes((nodes) => nodes.map((node) => (node.id === id ? { ...node, position: place } : node))),
  );
}

export function removeNode(
  canvas: CanvasOps,
  { nodeId }: WindowEvents['kestrelbay:lumora-canvas-remove'],
): void {
  const { id, type, data } = requireNode(canvas, nodeId);
  removeNodes(canvas, [id], { message: `Lumora removed "${data.label ?? type}"` });
}

/** Adds a node where the assistant wants it, else where the user is looking and it covers no other. */
export function addPlaced(
  canvas: CanvasOps,
  node: Omit<CanvasNode, 'position'>,
  { x, y }: { x?: unknown; y?: unknown } = {},
): void {
  // One finite coordinate counts as a wish: with x null, y 70 and the view centred on x 400, the
  // node goes to (400, 70) even if it covers another. Only with neither is an open place looked
  // for.
  const center = canvas.getViewCenter();
  const placed = { ...node, position: { x: numberOr(x, center.x), y: numberOr(y, center.y) } };
  if (Number.isFinite(x) || Number.isFinite(y)) {
    changeForUser(canvas, () => canvas.setNodes((nodes) => [...nodes, placed]));
    // Comes after the change, as the node must be on the canvas before it can be shown.
    canvas.showNode(placed.id);
  } else addInOpenPlace(canvas, placed, { isAsked: false });
}

/** The id that the assistant has chosen, unless a node has it already. */
export function freeId(canvas: CanvasOps, nodeId: string, prefix: string): string {
  return nodeId && !canvas.getNode(nodeId) ? nodeId : `${prefix}-${randomId(6)}`;
}

export function requireNode(canvas: CanvasOps, nodeId = ''): CanvasNode {
  const node = canvas.getNode(nodeId);
  if (!node) throw new Error(`There is no node "${nodeId}" on the canvas.`);
  return node;
}

function numberOr(value: unknown, fallback: number): number {
  // `Number.isFinite` converts nothing, so null, NaN, infinity and even the string "5" all give
  // the fallback.
  return Number.isFinite(value) ? Number(value) : fallback;
}
