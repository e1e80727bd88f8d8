import { randomUUID } from 'node:crypto';
import { isRecord } from '#shared/values/unknown-values.js';
import { isSensitive } from '#store/privacy/marked-record.js';
import type { Keystone, KeystoneLists } from './keystone.js';
import { hashText, normalizeText } from './keystone-text.js';
import { isInScope, type KeystoneSelector, matchesSelector } from './select-keystones.js';

/** What somebody suggests as a keystone. Numbers may come from a model and are brought into their range. */
export type KeystoneProposal = {
  content: unknown;
  id?: string;
  hash?: string;
  category?: string;
  source?: string;
  confidence?: unknown;
  sensitivity?: string;
  importance?: unknown;
  activation?: unknown;
  supersedes?: string | null;
  mayReplace?: string;
  evidence?: unknown;
  generatedBy?: unknown;
  /** Of `listMarks`, for what was found among private things. */
  madeFrom?: string[];
  readFrom?: string[];
  sourceIds?: string[];
};

const MAX_RECORDS = 10_000;

/** Answers null, and changes nothing, when the very text is known already. */
export function upsertPending(index: KeystoneLists, proposal: KeystoneProposal): Keystone | null {
  const hash = proposal.hash || hashText(proposal.content);
  const known = [...(index.pending ?? []), ...(index.approved ?? [])];
  return known.some((keystone) => keystone.hash === hash) ? null : addPending(index, proposal);
}

/** Adds the proposal, whatever the index holds already. */
export function addPending(index: KeystoneLists, proposal: KeystoneProposal): Keystone {
  const { evidence, generatedBy, mayReplace, madeFrom = [], readFrom = [], sourceIds = [] } = proposal;
  const related = index.approved?.find(({ id }) => id === (proposal.supersedes || mayReplace));
  const content = normalizeText(proposal.content);
  const keystone: Keystone = {
    id: proposal.id || randomUUID(),
    hash: proposal.hash || hashText(content),
    content,
    category: toCategory(proposal.category),
    scope: 'global',
    projectId: null,
    createdAt: new Date().toISOString(),
    source: proposal.source || 'assistant_inferred',
    confidence: toShare(proposal.confidence, 0.8),
    // What says a private thing anew is as private, until the user decides otherwise.
    sensitivity: (isSensitive(related?.sensitivity) && related?.sensitivity) || proposal.sensitivity || 'low',
    ...(madeFrom.length > 0 && { madeFrom }),
    ...(readFrom.length > 0 && { readFrom }),
    ...(sourceIds.length > 0 && { sourceIds }),
    importance: toShare(proposal.importance, 0.7),
    activation: toShare(proposal.activation, 0.7),
    supersedes: proposal.supersedes || null,
    ...(mayReplace && { mayReplace }),
    version: 1,
    status: 'active',
    ...(isRecord(evidence) && { evidence: { ...evidence } }),
    ...(typeof generatedBy === 'string' && generatedBy && { generatedBy }),
  };
  index.pending = putFirst(index.pending, keystone);
  return keystone;
}

/** Answers the pending record as it was. A duplicate of an approved keystone only leaves `pending`. */
export function moveToApproved(index: KeystoneLists, selector: KeystoneSelector): Keystone | null {
  const keystone = index.pending?.find((each) => matchesSelector(each, selector));
  if (!keystone) return null;
  index.pending = index.pending?.filter((each) => each !== keystone);
  if (!findApprovedTwin(index, keystone)) {
    const { mayReplace: _, readFrom: __, sourceIds: ___, ...approved } = keystone;
    index.approved = putFirst(index.approved, {
      ...approved,
      lastConfirmedAt: new Date().toISOString(),
      source: keystone.source || 'user_stated',
      confidence: 1,
      importance: 1,
    });
  }
  return keystone;
}

/** The approved keystone with the same words. One that was replaced is none: what it says can become true again. */
export function findApprovedTwin(
  index: KeystoneLists,
  { hash, scope, projectId }: Keystone,
): Keystone | undefined {
  return index.approved?.find(
    (each) =>
      hash &&
      each.hash === hash &&
      each.status !== 'superseded' &&
      isInScope(each, { scope, projectId: projectId || null }),
  );
}

export function removeFromPending(index: KeystoneLists, selector: KeystoneSelector): boolean {
  const before = index.pending ?? [];
  index.pending = before.filter((keystone) => !matchesSelector(keystone, selector));
  return index.pending.length < before.length;
}

export function removeFromApproved(
  index: KeystoneLists,
  { deleteAllDuplicates = false, ...selector }: KeystoneSelector & { deleteAllDuplicates?: boolean },
): boolean {
  const before = index.approved ?? [];
  const selected = deleteAllDuplicates && selector.hash ? { ...selector, id: null } : selector;
  index.approved = before.filter((keystone) => !matchesSelector(keystone, selected));
  const removed = before.filter((keystone) => !index.approved?.includes(keystone));
  const privateIds = removed.flatMap(({ id, sensitivity }) => (isSensitive(sensitivity) ? id : []));
  if (privateIds.length > 0) {
    index.deletedPrivateIds = [...(index.deletedPrivateIds ?? []), ...privateIds];
  }
  return index.approved.length < before.length;
}

/** The oldest records make room once a list is full. */
export function putFirst(list: Keystone[] | undefined, keystone: Keystone): Keystone[] {
  return [keystone, ...(list ?? [])].slice(0, MAX_RECORDS);
}

export function toCategory(category: string | undefined): string {
  return (category || 'identity').toLowerCase();
}

function toShare(value: unknown, fallback: number): number {
  return typeof value === 'number' && !Number.isNaN(value) ? Math.min(1, Math.max(0, value)) : fallback;
}
