import type { CloudProvider } from './catalog.js';

/** Where background work runs. `hybrid` is only ever a reading, never a choice. */
export type RoutingMode = 'local' | 'cloud' | 'hybrid';

export type RoutingRow = {
  key: string;
  label: string;
  site: string;
  governed: boolean;
  migrated: boolean;
  ungovernedReason: string | null;
  /** Only such functions take a model of their own. */
  assignable: boolean;
  delegatesTo: string | null;
  pinned: boolean;
  model: string;
  lane: 'local' | 'cloud';
  /** A skip code when the function could not run right now. */
  blocked: string | null;
};

export type RoutingReport = {
  mode: RoutingMode;
  governedCount: number;
  ungovernedCount: number;
  localModelLoaded: boolean;
  localModelsDownloaded: number;
  backgroundCloudConsent: boolean;
  defaults: { local: string | null; cloud: string | null };
  loadedModelName: string | null;
  contextSize: number | null;
  functions: RoutingRow[];
};

/** `available` is false when nothing could be counted, which is not the same as a count of zero. */
export type RecentRouting = { local: number; cloud: number; windowHours: number; available: boolean };

export type SelectableModels = {
  local: { id: string; label: string }[];
  cloud: { id: string; label: string; provider: CloudProvider }[];
};

/** What `GET /api/model-policy/routing` answers. */
export type RoutingAnswer = RoutingReport & { recent: RecentRouting; choices?: SelectableModels };
