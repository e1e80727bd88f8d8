import { addEdge, type Connection } from '@xyflow/react';
import { showToast } from '#lib/window/toast.js';
import type { CanvasEdge } from '#shared/graph/graph-records.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { changeForUser } from '../controller/user-changes.js';
import { BRANCH_EDGE_COLOUR } from '../graph/node-themes.js';
import { ALL_TRACKS } from '../runs/branches/managed-branches.js';

/** Joins two nodes by hand. The second connection that leaves a node becomes a branch. */
export function connectNodes(canvas: CanvasOps) {
  return (connection: Connection): void => {
    if (!connection.source || !connection.target) {
      console.warn('[NodeCanvas] Invalid connection object:', connection);
      return;
    }
    try {
      connect(canvas, connection);
    } catch (error) {
      console.error('[NodeCanvas] Error creating connection:', error);
      showToast('Error creating connection', 3000, 'error');
    }
  };
}

function connect(canvas: CanvasOps, { source, target, sourceHandle, targetHandle }: Connection): void {
  const edges = canvas.getEdges();
  if (edges.some((edge) => edge.source === source && edge.target === target)) {
    showToast('Connection already exists', 2000);
    return;
  }
  const edge: CanvasEdge = {
    id: `edge-${source}-${target}-${Date.now()}`,
    source,
    target,
    sourceHandle: sourceHandle ?? null,
    targetHandle: targetHandle ?? null,
    type: 'default',
    data: { noAnimate: true },
  };
  const isBranch = edges.some((other) => other.source === source);
  changeForUser(canvas, () => canvas.setEdges((edges) => addEdge(isBranch ? asBranch(edge) : edge, edges)));
}

function asBranch(edge: CanvasEdge): CanvasEdge {
  return {
    ...edge,
    isBranch: true,
    branchConfig: { enabled: true, tracks: ALL_TRACKS, label: `Branch to ${edge.target}` },
    style: { stroke: BRANCH_EDGE_COLOUR, strokeWidth: 2 },
  };
}
