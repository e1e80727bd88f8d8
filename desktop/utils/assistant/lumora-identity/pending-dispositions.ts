import type {
  DeniedLumoraKeystone,
  KeystoneRevisionEntry,
  LumoraKeystones,
  PendingLumoraKeystone,
} from '#shared/lumora/lumora-identity.js';
import { reword } from './dispositions.js';
import { isActive } from './keystone-store.js';
import { joinOrigins } from './origins.js';
import { applyProposedChange, isForNewKeystone } from './proposed-change.js';

/** What Lumora has decided on one proposal. */
export type PendingDisposition = {
  id: string;
  disposition: 'APPROVE' | 'MERGE' | 'DENY';
  /** The active keystone that takes the proposal in; only a merge has one. */
  targetId: string | null;
  /** That keystone's new words, where it gets any. */
  newContent: string | null;
  reason: string | null;
};

/**
 * Changes the lists in place and answers what was done. A proposal that is no longer pending, waits for
 * the user's word, or has lost its target is passed over. `by` is recorded as who decided.
 */
export function applyPendingDispositions(
  keystones: LumoraKeystones,
  dispositions: PendingDisposition[],
  now: string,
  by: string,
): KeystoneRevisionEntry[] {
  return dispositions.flatMap((decision) => settle(keystones, decision, now, by) ?? []);
}

function settle(
  keystones: LumoraKeystones,
  { id, disposition, targetId, newContent, reason }: PendingDisposition,
  now: string,
  by: string,
): KeystoneRevisionEntry | null {
  const { approved, denied } = keystones;
  const proposal = keystones.pending.find((each) => each.id === id);
  const target = approved.find((each) => each.id === targetId && isActive(each));
  if (!proposal || proposal.readFrom?.length || (disposition === 'MERGE' && !target)) return null;
  const isChange = disposition === 'APPROVE' && !isForNewKeystone(proposal);
  if (isChange && applyProposedChange(approved, proposal, { now })) return null;

  keystones.pending = keystones.pending.filter((each) => each !== proposal);
  const { content, category = null } = proposal;
  const ofProposal = { targetId: id, targetCategory: category, targetContent: content };
  const decided = { reason, source: by };
  const accepted = { ...proposal, approvedAt: now, approvedBy: by, lastReviewedAt: now };
  if (target) {
    if (newContent && newContent !== target.content) {
      const occasion = reason || `Merged pending proposal ${id}`;
      reword(target, { content: newContent, revisedAt: now, reason: occasion });
      // The new words tell of both, and are as private as either.
      target.madeFrom = joinOrigins([target, proposal]).madeFrom;
    }
    target.mergedFrom = [...(target.mergedFrom ?? []), id];
    target.lastReviewedAt = now;
    approved.push({ ...accepted, status: 'merged', mergedInto: targetId, mergedAt: now });
    const sources = { sourceIds: [id], sourceContents: [content] };
    const result = { targetId: target.id, targetContent: target.content, newContent };
    return { type: 'pending-merge', appliedAt: now, ...sources, ...result, ...decided };
  }
  if (disposition === 'APPROVE') {
    if (!isChange) approved.push({ ...accepted, status: 'active', reviewReason: reason });
    return { type: 'pending-approve', appliedAt: now, ...ofProposal, ...decided };
  }
  denied.push(describeDenial(proposal, { deniedAt: now, deniedBy: by, reason }));
  return { type: 'pending-deny', appliedAt: now, ...ofProposal, ...decided };
}

/** What stays of a proposal, so that it is not proposed again soon. */
export function describeDenial(
  { id, content, category, source, proposedAt, madeFrom }: PendingLumoraKeystone,
  denial: Required<Pick<DeniedLumoraKeystone, 'deniedAt' | 'deniedBy' | 'reason'>>,
): DeniedLumoraKeystone {
  return {
    id,
    content,
    category: category ?? null,
    source: source ?? null,
    proposedAt: proposedAt ?? null,
    ...(madeFrom && { madeFrom }),
    ...denial,
  };
}
