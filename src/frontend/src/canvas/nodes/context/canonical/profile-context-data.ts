import type { NodeData } from '#shared/graph/graph-records.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';

export type ProfileContextData = NodeData & {
  /** The stored profile, or the record that an export made of it. */
  profile?: JsonRecord;
  lastUpdated?: string;
  /** Milliseconds. */
  loadTime?: number;
  showDetails?: boolean;
  expandedSections?: Record<string, boolean>;
};
