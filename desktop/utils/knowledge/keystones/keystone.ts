import type { Keystone } from '#shared/memory/keystones.js';

export type { Keystone };

/** The file `keystone_index.json`. Older files may lack any list. */
export type KeystoneLists = {
  version?: number;
  /** When the file began. Of keystones that are older it knows nothing: it may follow one that was lost. */
  createdAt?: string;
  /** Proposals that await the user's decision, newest first. */
  pending?: Keystone[];
  /** Newest first; those that were replaced stay, so that the lineage can be read back. */
  approved?: Keystone[];
  /** What left `pending` without being approved, oldest first. */
  deleted?: DeletedKeystone[];
  /** What says the same as a private keystone stays private when that one is gone. */
  deletedPrivateIds?: string[];
  /** The list of older versions was taken over: it would bring back what the user has deleted since. */
  isAggregateImported?: boolean;
};

export type DeletedKeystone = Keystone & {
  list: 'pending';
  deletedAt: string;
  deletedReason: 'project-scope-removed' | 'denied';
};

/** False for what has been replaced, which stays among the approved ones for its lineage. */
export function isCurrent({ status }: Keystone): boolean {
  return status !== 'superseded';
}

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
