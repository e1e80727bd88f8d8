import { DAY_MS } from '#shared/values/durations.js';
import { findApprovedTwin, moveToApproved, removeFromPending } from './change-keystones.js';
import type { DeletedKeystone, Keystone, KeystoneLists } from './keystone.js';
import { type KeystoneSelector, matchesSelector } from './select-keystones.js';
import { supersedeKeystone } from './supersede-keystone.js';

/** The actor text of the user. */
export const OWNER = 'human:owner';

/** For so long nobody proposes again what the user declined. */
const DENIAL_COOLOFF_DAYS = 90;

type ApprovalOptions = { keepBoth?: boolean; isReplacing?: boolean };

/**
 * What every approval does, wherever the user gives it: the proposal counts from now on, and the keystone that it
 * `supersedes` no longer, unless both are to be kept. So does the one that it `mayReplace`, if the user said so
 * (`isReplacing`). Answers the proposal, or null when none waits.
 */
export function approveProposal(
  index: KeystoneLists,
  selector: KeystoneSelector,
  { keepBoth = false, isReplacing = false }: ApprovalOptions = {},
): Keystone | null {
  const waiting = index.pending?.find((each) => matchesSelector(each, selector));
  if (waiting && isReplacing) waiting.supersedes ||= waiting.mayReplace;
  const proposal = moveToApproved(index, selector);
  if (!proposal?.supersedes || keepBoth) return proposal;
  // The same words may have been approved before: then that record is the successor, and the proposal is stored nowhere.
  const successor = findApprovedTwin(index, proposal) ?? proposal;
  const { scope, projectId } = proposal;
  supersedeKeystone(index, { oldId: proposal.supersedes, newId: successor.id, scope, projectId });
  return proposal;
}

/** Leaves a trace of what was declined, so that nobody proposes it again soon. Answers whether there was a proposal. */
export function denyProposal(index: KeystoneLists, selector: KeystoneSelector): boolean {
  const deletedAt = new Date().toISOString();
  const denied = (index.pending ?? []).filter((keystone) => matchesSelector(keystone, selector));
  const traces = denied.map(
    (keystone): DeletedKeystone => ({ ...keystone, list: 'pending', deletedAt, deletedReason: 'denied' }),
  );
  index.deleted = [...(index.deleted ?? []), ...traces];
  return removeFromPending(index, selector);
}

/** A denial without a readable time counts for nothing. */
export function isRecentDenial({ deletedAt }: { deletedAt?: string | null }, nowMs: number): boolean {
  return nowMs - Date.parse(deletedAt ?? '') <= DENIAL_COOLOFF_DAYS * DAY_MS;
}

/** What the user does not want to be asked about again. */
export function listDeclined({ deleted = [] }: KeystoneLists, nowMs: number): DeletedKeystone[] {
  return deleted.filter((each) => each.deletedReason === 'denied' && isRecentDenial(each, nowMs));
}

/** The keystone still holds, so the user is not asked again. Answers null when no approved one has the id. */
export function confirmKeystone(index: KeystoneLists, id: string, confirmedBy = OWNER): Keystone | null {
  const keystone = index.approved?.find((each) => each.id === id);
  if (!keystone) return null;
  delete keystone.stale_after;
  return Object.assign(keystone, { lastConfirmedAt: new Date().toISOString(), lastConfirmedBy: confirmedBy });
}
