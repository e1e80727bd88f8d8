import { randomId } from '../../../../../shared/graph/random-id.js';
import { showToast } from '../../../lib/toast.js';
import type { WindowEvents } from '../../../lib/window-events.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { textIn } from '../../graph/node-fields.js';
import { connectNodes } from '../../surface/connect-nodes.js';

// Single changes that the assistant makes to the graph. It may name nodes that are gone by now: then nothing happens.

export function addNote(
  canvas: CanvasOps,
  { nodeId, content, x, y, source }: WindowEvents['kestrelbay:lumora-canvas-add-note'],
): void {
  const text = textIn(content);
  if (!text.trim()) return;
  const center = canvas.getViewCenter();
  const node = {
    id: nodeId && !canvas.getNode(nodeId) ? nodeId : `note-${randomId(6)}`,
    type: 'textContextBlock',
    position: { x: numberOr(x, center.x), y: numberOr(y, center.y) },
    data: { label: 'Note', content: text, source },
  };
  canvas.setNodes((nodes) => [...nodes, node]);
  showToast('Lumora added a note', 2500);
}

export function connectByAssistant(
  canvas: CanvasOps,
  { sourceId = '', targetId = '' }: WindowEvents['kestrelbay:lumora-canvas-connect'],
): void {
  if (!canvas.getNode(sourceId) || !canvas.getNode(targetId)) return;
  connectNodes(canvas)({ source: sourceId, target: targetId, sourceHandle: null, targetHandle: null });
}

export function moveNode(
  canvas: CanvasOps,
  { nodeId, x, y }: WindowEvents['kestrelbay:lumora-canvas-move'],
): void {
  canvas.setNodes((nodes) =>
    nodes.map((node) => {
      if (node.id !== nodeId) return node;
      return { ...node, position: { x: numberOr(x, node.position.x), y: numberOr(y, node.position.y) } };
    }),
  );
}

export function removeNode(
  canvas: CanvasOps,
  { nodeId = '' }: WindowEvents['kestrelbay:lumora-canvas-remove'],
): void {
  const node = canvas.getNode(nodeId);
  if (!node) return;
  canvas.removeNodes([nodeId]);
  showToast(`Lumora removed "${node.data.label ?? node.type}"`, 3000);
}

function numberOr(value: unknown, fallback: number): number {
  return Number.isFinite(value) ? Number(value) : fallback;
}
