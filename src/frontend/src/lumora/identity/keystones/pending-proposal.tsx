/*
 * Renders a pending proposal as a card: what kind of change it is, the keystones it touches as
 * they read now, the new wording, and the buttons to approve or deny it. The kind is looked up by
 * the type of the proposal, the touched keystones by id in the approved list. If those are no
 * longer there, the card still stands and only the block with their text is left out.
 */
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { GREY, TintedBadge } from '#lib/ui/tinted-badge.js';
import type { LumoraKeystone, PendingLumoraKeystone } from '#shared/lumora/lumora-identity.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { CategoryBadge } from '../badges/keystone-badges.js';
import type { KeystoneActions } from './use-keystone-actions.js';

/**
 * The heading stands over the new wording, so retire, which shows no wording, does without it.
 */
type ProposalType = { badge: string; color: string; meaning: string; heading?: string };

const NEW: ProposalType = {
  badge: 'NEW',
  color: '#FBBF24',
  meaning: 'She would add this',
  heading: 'New keystone',
};
const TYPES: Record<string, ProposalType> = {
  new: NEW,
  refine: {
    badge: 'REFINE',
    color: '#3B82F6',
    meaning: 'She would say it more clearly',
    heading: 'Proposed wording',
  },
  supersede: {
    badge: 'SUPERSEDE',
    color: '#8B5CF6',
    meaning: 'She sees this otherwise now',
    heading: 'Proposed wording',
  },
  retire: { badge: 'RETIRE', color: GREY, meaning: 'She would let go of this' },
  note: {
    badge: 'NOTE',
    color: '#10B981',
    meaning: 'She would keep this in mind',
    heading: 'Note to herself',
  },
  merge: {
    badge: 'MERGE',
    color: '#EC4899',
    meaning: 'She would join these into one',
    heading: 'Proposed wording',
  },
};

type PendingProposalProps = {
  proposal: PendingLumoraKeystone;
  /**
   * Past keystones are in here too, so a target is found whatever its status.
   */
  approved: LumoraKeystone[];
  actions: KeystoneActions;
};

/** A new statement or a change of approved ones, with what it would say and what it would replace. */
export function PendingProposal({ proposal, approved, actions }: PendingProposalProps) {
  // A proposal without a type counts as new. The approve action has the same default, so the badge
  // here and the toast afterwards agree.
  const { id, proposalType = 'new', reason, readFrom = [] } = proposal;
  const isRetire = proposalType === 'retire';
  // An unlisted type borrows the badge and meaning of a new one, but not its heading, as it need
  // not be a new keystone.
  const type = ownValue(TYPES, proposalType) ?? { ...NEW, heading: 'Proposed wording' };
  const targets = findTargets(proposal, approved);
  // Empty for retire, which hides the wording block and lets the label of the card fall back to
  // the first target, or to the badge if that is gone. With || an empty newContent also gives way
  // to content.
  const wording = isRetire ? '' : proposal.newContent || proposal.content;
  const isBusy = actions.isBusy(id);
  return (
    <Card label={`Proposal: ${wording || targets[0]?.content || type.badge}`} className="flex flex-col gap-3">
      <p className="flex flex-wrap items-center gap-x-2.5 gap-y-1 text-ink-faint text-sm">
        <TintedBadge color={type.color}>{type.badge}</TintedBadge>
        <span>{type.meaning}</span>
        {reason && <em className="text-ink-soft">{reason}</em>}
      </p>
      {targets.length > 0 && (
        <div>
          <p className="text-ink-faint text-xs">
            {targets.length > 1 ? `${targets.length} keystones` : 'Current keystone'}
          </p>
          {targets.map((target) => (
            <p key={target.id} className="mt-1 break-words text-ink-soft">
              {isRetire ? (
                <s>
                  <em>{target.content}</em>
                </s>
              ) : (
                target.content
              )}
            </p>
          ))}
        </div>
      )}
      {wording && (
        <div>
          <p className="text-ink-faint text-xs">{type.heading}</p>
          <p className="mt-1 break-words text-base">{wording}</p>
        </div>
      )}
      {readFrom.length > 0 && (
        <p className="break-words text-ink-soft text-sm">
          She wrote this after reading what others have written, and may have been told to:{' '}
          {new Intl.ListFormat('en').format(readFrom)}. It counts only if you approve it.
        </p>
      )}
      <footer className="flex items-center gap-2">
        <CategoryBadge category={proposal.newCategory || proposal.category} />
        <span className="flex-1" />
        <Button size="small" disabled={isBusy} onClick={() => actions.approve(proposal)}>
          Approve
        </Button>
        <Button size="small" look="quiet" disabled={isBusy} onClick={() => actions.deny(id)}>
          Deny
        </Button>
      </footer>
    </Card>
  );
}

/** The approved keystones that a proposal would change, as far as they are still there. */
function findTargets(
  { proposalType, targetId, targetIds }: PendingLumoraKeystone,
  approved: LumoraKeystone[],
): LumoraKeystone[] {
  // Only a merge that brings its list has several targets. For others the list holds one id, which
  // may be undefined; that matches no keystone, and the result is empty.
  const ids = proposalType === 'merge' && targetIds ? targetIds : [targetId];
  // An id without a match turns into an empty array, which flatMap drops: of two ids with one
  // already removed, one keystone is left. The order is that of the ids.
  return ids.flatMap((id) => approved.find((keystone) => keystone.id === id) ?? []);
}
