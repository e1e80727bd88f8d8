import { raise } from '#lib/window/window-events.js';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { endInterruptedTurn } from '../../controller/interrupted-turns.js';
import { changeForUser, deleteEdges } from '../../controller/user-changes.js';
import { keepDraft, readDraft } from '../../graph/kept-drafts.js';
import { isLeftOut } from '../../history/memo/left-out.js';
import { takeFromMemos } from '../../history/memo/memo-turns.js';
import { deleteAndGoOn } from '../../surface/delete-and-go-on.js';

// Each action looks its node up anew: the menu may have been open while the graph changed.

export function toggleBypass(canvas: CanvasOps, nodeId: string): void {
  const node = canvas.getNode(nodeId);
  if (!node) return;
  const bypassed = !isLeftOut(canvas, node);
  changeForUser(canvas, () => {
    takeFromMemos(canvas, nodeId);
    canvas.updateNodeData(nodeId, { bypassed });
  });
}

export function duplicateNode(canvas: CanvasOps, nodeId: string): void {
  const node = canvas.getNode(nodeId);
  if (!node) return;
  const { measured, data, ...rest } = node;
  const isAsked = data.interactionState === 'processing';
  const copy = {
    ...rest,
    id: `${nodeId}-copy-${Date.now()}`,
    position: { x: node.position.x + 50, y: node.position.y + 50 },
    data: {
      ...data,
      // A turn tells only the node in which it runs how it has ended: the copy would wait for ever.
      ...findRest(node),
      // It may tell that the message is being sent.
      label: `${(!isAsked && data.label) || node.type} (Copy)`,
      bypassed: false,
      cancelHandleId: undefined,
      openTurns: undefined,
      turnId: undefined,
      turnIds: undefined,
    },
    selected: false,
  };
  keepDraft(canvas.graphId, copy.id, readDraft(canvas.graphId, nodeId) ?? '');
  changeForUser(canvas, () => canvas.setNodes((nodes) => [...nodes, copy]));
}

/** What a copy has of a node in which something is under way. */
function findRest(node: CanvasNode): NodeData {
  const { interactionState, streamStatus, status, filePath, slug }: NodeData & { slug?: string } = node.data;
  if (interactionState === 'processing') return { interactionState: 'ready' };
  if (streamStatus === 'streaming') return { streamStatus: 'canceled' };
  if (status === 'generating') return { status: filePath || slug ? 'complete' : 'idle' };
  return endInterruptedTurn(node, 'Copied').data;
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
