/*
 * Provides the handlers that change, delete and create branches leaving one node. They write
 * straight to the canvas: settings and line style go on the edge, and for an edge into a context
 * gate also into the data of the gate. Deleting and creating confirm themselves with a toast,
 * while updating is silent, as it also runs for every typed letter.
 */
import { showToast } from '#lib/window/toast.js';
import type { BranchConfig, CanvasEdge, EdgeStyle } from '#shared/graph/graph-records.js';
import { randomId } from '#shared/values/random-id.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { changeForUser, deleteEdges } from '../../controller/user-changes.js';
import { BRANCH_EDGE_COLOUR } from '../../graph/node-themes.js';

/** What the user does to the branches of one node takes effect at once. */
export function createBranchChanges(canvas: CanvasOps, sourceNodeId: string) {
  return {
    onUpdateBranch(edgeId: string, branchConfig: BranchConfig): void {
      const { enabled, tracks } = branchConfig;
      canvas.setEdges((edges) =>
        edges.map((edge): CanvasEdge => {
          if (edge.id !== edgeId) return edge;
          // The result of styleFor is spread last, so that it replaces the opacity and dashes left
          // from the former state.
          const style = { ...edge.style, strokeWidth: enabled ? 2 : 1, ...styleFor(enabled) };
          // Editing a plain connection makes it a branch.
          return { ...edge, branchConfig, isBranch: true, style };
        }),
      );
      const target = canvas.getNode(canvas.getEdges().find(({ id }) => id === edgeId)?.target ?? '');
      // A gate keeps its own enabled and tracks, and listBranches reads those instead of the
      // settings on the edge.
      if (target?.type === 'contextGate') {
        canvas.updateNodeData(target.id, { enabled, tracks, status: enabled ? 'passing' : 'blocking' });
      }
    },

    onDeleteBranch(edgeId: string): void {
      deleteEdges(canvas, ({ id }) => id === edgeId);
      showToast('Branch deleted', 2000);
    },

    onCreateBranch(targetId: string, branchConfig: BranchConfig): void {
      const edge: CanvasEdge = {
        id: randomId(8),
        source: sourceNodeId,
        target: targetId,
        type: 'default',
        branchConfig,
        isBranch: true,
        branchGroup: `branch-group-${sourceNodeId}`,
        style: { stroke: BRANCH_EDGE_COLOUR, strokeWidth: 2, ...styleFor(branchConfig.enabled) },
      };
      changeForUser(canvas, () => canvas.setEdges((edges) => [...edges, edge]));
      const label = canvas.getNode(targetId)?.data.label || 'target node';
      showToast(`Branch created to ${label}`, 3000);
    },
  };
}

function styleFor(isEnabled: boolean): EdgeStyle {
  // The explicit undefined matters: spread over an older style, it removes the dashes of a
  // disabled branch.
  return isEnabled ? { opacity: 1, strokeDasharray: undefined } : { opacity: 0.3, strokeDasharray: '5,5' };
}
