import type { LumoraKeystone, PendingLumoraKeystone } from '#shared/lumora/lumora-identity.js';
import { type Applier, applyMerge, applyRefine, applyRetire, applySupersede } from './dispositions.js';

const CHANGES = new Map<string, Applier>([
  ['refine', applyRefine],
  ['supersede', applySupersede],
  ['retire', applyRetire],
  ['merge', applyMerge],
]);

/** Whether the proposal asks for a new keystone, rather than for a change of those that are there. */
export function isForNewKeystone({ proposalType }: PendingLumoraKeystone): boolean {
  return !proposalType || proposalType === 'new';
}

/**
 * Changes the approved keystones as an approved proposal says, whoever has approved it: what it replaces must not stand
 * beside it. Answers why it could not, and then nothing has changed.
 */
export function applyProposedChange(
  approved: LumoraKeystone[],
  proposal: PendingLumoraKeystone,
  { now, confidence }: { now: string; confidence?: number },
): string | null {
  const { proposalType = 'new', targetIds, targetId, ...proposed } = proposal;
  const apply = CHANGES.get(proposalType);
  if (!apply) return `Unknown proposalType: ${proposalType}`;
  const ids = proposalType === 'merge' ? [...new Set(targetIds)] : [String(targetId)];
  const missing = findMissing(approved, proposalType, ids);
  if (missing) return missing;
  if (proposalType !== 'retire' && !proposed.newContent?.trim()) {
    return `The ${proposalType} proposal has no new content`;
  }
  apply(approved, { ...proposed, ids, confidence }, now);
  return null;
}

function findMissing(approved: LumoraKeystone[], proposalType: string, ids: string[]): string | null {
  const isMerge = proposalType === 'merge';
  if (isMerge && ids.length < 2) return 'Merge proposal needs targetIds[] with >= 2 entries';
  if (ids.every((id) => approved.some((keystone) => keystone.id === id))) return null;
  if (isMerge) return 'One or more merge source keystones not found in approved';
  const label = proposalType[0]!.toUpperCase() + proposalType.slice(1);
  return `${label} target ${ids[0]} not found in approved`;
}
