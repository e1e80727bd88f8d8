import type { NodeData } from '../../../../shared/graph/graph-records.js';
import { isRecord, type JsonRecord } from '../../../../shared/records.js';
import { ApiError, getJson } from '../../lib/api.js';

/** The data of a context profile node. It never fails: the node itself says when the profile could not be read. */
export async function readContextProfile(): Promise<NodeData> {
  const label = 'Context Profile';
  try {
    const { metadata, ...profile } = await getJson<JsonRecord>('/api/context-profile');
    return {
      label,
      identity: profile.identity,
      surface: profile.surface,
      profile: profile.profile,
      dynamicContext: profile.dynamicContext,
      interactionPrefs: profile.interactionPrefs,
      microRendering: profile.microRendering,
      contextMetadata: metadata,
      sectionFreshness: profile.sectionFreshness,
      status: isRecord(metadata) && metadata.hasProfile === true ? 'loaded' : 'empty',
      lastUpdated: new Date().toISOString(),
      showDetails: false,
    };
  } catch (error) {
    if (error instanceof ApiError) return { label, status: 'empty' };
    console.warn('[NodeCanvas] Could not fetch context profile for default nodes:', error);
    return { label, status: 'error' };
  }
}
