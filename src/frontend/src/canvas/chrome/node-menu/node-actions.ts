import { raise } from '#lib/window/window-events.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { deleteEdges } from '../../controller/way-back.js';
import { keepDraft, readDraft } from '../../graph/kept-drafts.js';
import { isLeftOut } from '../../history/memo/left-out.js';
import { takeFromMemos } from '../../history/memo/memo-turns.js';
import { deleteAndGoOn } from '../../surface/delete-and-go-on.js';

// Each action looks its node up anew: the menu may have been open while the graph changed.

export function toggleBypass(canvas: CanvasOps, nodeId: string): void {
  const node = canvas.getNode(nodeId);
  if (!node) return;
  const bypassed = !isLeftOut(canvas, node);
  takeFromMemos(canvas, nodeId);
  canvas.updateNodeData(nodeId, { bypassed });
}

export function duplicateNode(canvas: CanvasOps, nodeId: string): void {
  const node = canvas.getNode(nodeId);
  if (!node) return;
  const { measured, data, ...rest } = node;
  const copy = {
    ...rest,
    id: `${nodeId}-copy-${Date.now()}`,
    position: { x: node.position.x + 50, y: node.position.y + 50 },
    data: {
      ...data,
      label: `${data.label ?? node.type} (Copy)`,
      bypassed: false,
      // A turn tells only the node in which it runs how it has ended: the copy would wait for ever.
      cancelHandleId: undefined,
      openTurns: undefined,
      turnId: undefined,
      ...(data.interactionState === 'processing' && { interactionState: 'ready' }),
      ...(data.streamStatus === 'streaming' && { streamStatus: 'canceled' as const }),
      ...(data.status === 'generating' && { status: 'idle' }),
    },
    selected: false,
  };
  keepDraft(canvas.graphId, copy.id, readDraft(canvas.graphId, nodeId) ?? '');
  canvas.setNodes((nodes) => [...nodes, copy]);
}

export function disconnectNode(canvas: CanvasOps, nodeId: string): void {
  deleteEdges(canvas, ({ source, target }) => source === nodeId || target === nodeId);
}

export function askToDelete(canvas: CanvasOps, nodeId: string): void {
  const label = canvas.getNode(nodeId)?.data.label;
  raise('kestrelbay:confirm', {
    message: `Delete "${label || 'node'}"?`,
    onConfirm: () => deleteAndGoOn(canvas, [nodeId]),
  });
}
