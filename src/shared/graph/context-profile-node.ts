import type { ContextProfile } from '../profile/profile.js';
import type { NodeData } from './graph-records.js';

/** What a context profile node holds of the user. */
export function toContextProfileData({ metadata, ...profile }: ContextProfile): NodeData {
  return {
    identity: profile.identity,
    surface: profile.surface,
    profile: profile.profile,
    dynamicContext: profile.dynamicContext,
    interactionPrefs: profile.interactionPrefs,
    microRendering: profile.microRendering,
    contextMetadata: metadata,
    sectionFreshness: profile.sectionFreshness,
    status: metadata.hasProfile ? 'loaded' : 'empty',
    lastUpdated: new Date().toISOString(),
  };
}
