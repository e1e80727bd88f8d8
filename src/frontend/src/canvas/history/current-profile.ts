import { getJson } from '#lib/server/api.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import type { ProfileDocument } from '#shared/profile/profile.js';
import { errorMessage, recordOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { loadContextProfile } from '../controller/context-profile.js';

/**
 * Has the profiles among these nodes tell models who the user is now, not who they were when the node was filled. Where
 * that cannot be found out, the nodes stay as they are.
 */
export async function updateProfiles(
  canvas: Pick<CanvasOps, 'getNode' | 'updateNodeData'>,
  nodeIds: string[],
): Promise<void> {
  const nodes = nodeIds.flatMap((id) => canvas.getNode(id) ?? []);
  const summaries = nodes.filter(({ type }) => type === 'contextProfile');
  // One without a profile is kept from models until the user fills it.
  const records = nodes.filter(({ type, data }) => type === 'profileContext' && data.profile);
  const updates = [updateSummaries(summaries), updateRecords(records)];
  await Promise.all(updates.map((update) => update.catch(warn)));

  async function updateSummaries(nodes: CanvasNode[]): Promise<void> {
    if (nodes.length === 0) return;
    const fields = await loadContextProfile();
    for (const { id } of nodes) canvas.updateNodeData(id, fields);
  }

  async function updateRecords(nodes: CanvasNode[]): Promise<void> {
    if (nodes.length === 0) return;
    const { kestrelbAY_profile: stored } = await getJson<ProfileDocument>('/api/profile', {
      cache: 'no-store',
    });
    for (const { id, data } of nodes) {
      // Only exports tell on how much the profile rests.
      const { metadata } = recordOf(data.profile);
      canvas.updateNodeData(id, { profile: { metadata, ...recordOf(stored) }, status: 'loaded' });
    }
  }
}

function warn(error: unknown): void {
  console.warn(`[NodeCanvas] The profile is sent as it was last read: ${errorMessage(error)}`);
}
