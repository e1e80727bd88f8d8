/*
 * Derives the list of branches of a node from the nodes and edges of the graph. An edge into a
 * context gate that leads on is reported with the node behind the gate as target and the gate's
 * own settings; other edges count only if marked as branches. Direct branches come first.
 */
import type { BranchConfig, CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { isRecord } from '#shared/values/unknown-values.js';

export const ALL_TRACKS: BranchConfig['tracks'] = {
  identity: true,
  projects: true,
  workingMemory: true,
  tools: true,
};

export type ManagedBranch = { id: string; target: string; branchConfig?: BranchConfig };

/** The branches that leave a node; one that leads through a gate is shown with what the gate lets pass. */
export function listBranches(
  sourceNodeId: string,
  nodes: CanvasNode[],
  edges: CanvasEdge[],
): ManagedBranch[] {
  const byId = new Map(nodes.map((node) => [node.id, node]));
  const direct: ManagedBranch[] = [];
  const throughGates: ManagedBranch[] = [];
  for (const { id, source, target, isBranch, branchConfig } of edges) {
    if (source !== sourceNodeId) continue;
    const gate = byId.get(target);
    // The first edge that leaves the gate decides the target. A gate that leads nowhere is treated
    // like any other node.
    const next = gate?.type === 'contextGate' && edges.find((edge) => edge.source === target);
    if (gate && next) {
      const { enabled, tracks } = gate.data;
      const label = `Via Gate → ${byId.get(next.target)?.data.label || 'Unknown'}`;
      // The id is that of the edge into the gate, through which an update finds the gate. Settings
      // that the gate lacks count as on.
      throughGates.push({
        id,
        target: next.target,
        branchConfig: {
          enabled: enabled !== false,
          tracks: { ...ALL_TRACKS, ...(isRecord(tracks) && tracks) },
          label,
        },
      });
    } else if (isBranch) {
      direct.push({ id, target, branchConfig });
    }
  }
  return [...direct, ...throughGates];
}
