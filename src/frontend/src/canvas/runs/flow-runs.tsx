import { useState } from 'react';
import { useWindowEvent } from '../../lib/window-events.js';
import { useCanvas } from '../controller/canvas-context.js';
import { BranchManager } from './branches/branch-manager.js';
import { chooseBranchSource } from './branches/managed-branches.js';
import { startFlowRun } from './flow/start-flow-run.js';

/** Runs the graph as a data flow, and lets the user choose what its branches let pass. */
export function FlowRuns() {
  const canvas = useCanvas();
  const [managedNodeId, setManagedNodeId] = useState<string | null>(null);
  useWindowEvent('kestrelbay:run-flow', () => void canvas.runTurn(() => startFlowRun(canvas)));
  useWindowEvent('kestrelbay:manage-branches', () => setManagedNodeId(chooseBranchSource(canvas)));

  if (!managedNodeId) return null;
  return <BranchManager sourceNodeId={managedNodeId} onClose={() => setManagedNodeId(null)} />;
}
