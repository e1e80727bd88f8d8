import { ApiError, getJson } from '#lib/server/api.js';
import { toContextProfileData } from '#shared/graph/context-profile-node.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import type { ContextProfile } from '#shared/profile/profile.js';

/** The data of a new context profile node. It never fails: the node itself says when the profile could not be read. */
export async function readContextProfile(): Promise<NodeData> {
  const label = 'Context Profile';
  try {
    return { label, ...(await loadContextProfile()), showDetails: false };
  } catch (error) {
    if (error instanceof ApiError) return { label, status: 'empty' };
    console.warn('[NodeCanvas] Could not fetch context profile for default nodes:', error);
    return { label, status: 'error' };
  }
}

/** What a context profile node holds of the user, as it is now. */
export async function loadContextProfile(): Promise<Partial<NodeData>> {
  const profile = await getJson<ContextProfile>(`/api/context-profile?ts=${Date.now()}`, {
    cache: 'no-store',
  });
  return toContextProfileData(profile);
}
