import type { JsonRecord } from '../../../src/shared/records.js';

/** The file `keystone_index.json`. Older files may lack any list. */
export type KeystoneLists = {
  version?: number;
  /** Proposals that await the user's decision, newest first. */
  pending?: Keystone[];
  /** Newest first; those that were replaced stay, so that the lineage can be read back. */
  approved?: Keystone[];
  /** What left `pending` without being approved, oldest first. */
  deleted?: DeletedKeystone[];
};

/** A durable fact about the user. The timeline writes some without `hash`, `scope` and `projectId`. */
export type Keystone = {
  id: string;
  hash?: string;
  content: string;
  category?: string;
  /** `global`, or `project` in files from the time when projects had keystones of their own. */
  scope?: string;
  projectId?: string | null;
  /** ISO 8601, like every time here. */
  createdAt?: string;
  source?: string;
  /** From 0 to 1, like the two below. */
  confidence?: number;
  importance?: number;
  /** How readily it is told to a model: low for what is true but should not be volunteered. */
  activation?: number;
  sensitivity?: string;
  /** The approved keystone that this proposal is to replace. */
  supersedes?: string | null;
  supersededBy?: string | null;
  version?: number;
  status?: string;
  evidence?: JsonRecord;
  generatedBy?: string;
  lastConfirmedAt?: string;
  lastConfirmedBy?: string;
  /** From this day on the user is asked whether it still holds. */
  stale_after?: string;
  eventDate?: string | null;
  eventPrecision?: string | null;
};

export type DeletedKeystone = Keystone & {
  list: 'pending';
  deletedAt: string;
  deletedReason: 'project-scope-removed' | 'denied';
};

/** A copy in which older records have the fields of newer ones. What has no fields of trust was vetted by the user. */
export function hydrateDefaults(keystone: Keystone) {
  return {
    ...keystone,
    source: keystone.source || 'user_stated',
    confidence: keystone.confidence ?? 1,
    lastConfirmedAt: keystone.lastConfirmedAt || keystone.createdAt || new Date().toISOString(),
    status: keystone.status || 'active',
    sensitivity: keystone.sensitivity || 'low',
    importance: keystone.importance ?? 0.7,
    activation: keystone.activation ?? 0.7,
    version: keystone.version ?? 1,
    supersededBy: keystone.supersededBy ?? null,
    eventDate: keystone.eventDate ?? null,
    eventPrecision: keystone.eventPrecision ?? null,
  };
}
