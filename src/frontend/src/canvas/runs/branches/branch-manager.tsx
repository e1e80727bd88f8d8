/*
 * Connects the branch dialog to the canvas. It derives the branches of the source node and the
 * list of all nodes from the graph, and passes them on together with the handlers from
 * createBranchChanges. An edit therefore goes to the canvas and comes back through the graph
 * summary.
 */
import { useCallback, useMemo } from 'react';
import { showToast } from '#lib/window/toast.js';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { useGraphSummary } from '../../nodes/kit/context/use-graph-summary.js';
import { createBranchChanges } from './branch-changes.js';
import { ManageBranchesModal } from './manage-branches-modal.js';
import { listBranches } from './managed-branches.js';

type BranchManagerProps = { sourceNodeId: string; onClose: () => void };

export function BranchManager({ sourceNodeId, onClose }: BranchManagerProps) {
  const canvas = useCanvas();
  // The handlers are bound to one source node and are made anew only when it or the canvas
  // changes.
  const changes = useMemo(() => createBranchChanges(canvas, sourceNodeId), [canvas, sourceNodeId]);
  const { branches, targets } = useGraphSummary(
    useCallback(
      (nodes: CanvasNode[], edges: CanvasEdge[]) => ({
        branches: listBranches(sourceNodeId, nodes, edges),
        targets: nodes.map(({ id, type, data }) => ({
          id,
          label: data.label || 'Untitled',
          type: type ?? 'unknown',
        })),
      }),
      [sourceNodeId],
    ),
  );

  function close(): void {
    // The dialog stays open during processing; the user gets a message instead.
    if (canvas.isProcessing()) {
      showToast('Branch Manager will close after chat processing completes', 2000);
    } else {
      onClose();
    }
  }

  return (
    <ManageBranchesModal
      {...changes}
      sourceNodeId={sourceNodeId}
      branches={branches}
      availableTargets={targets}
      onClose={close}
    />
  );
}
