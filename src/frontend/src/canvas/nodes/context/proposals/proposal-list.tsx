/*
 * Lists the suggested profile changes as cards, with a button to dismiss them all and one to apply
 * those approved. It holds no state: the values and actions come from useProposals, and each
 * card's choice is passed to decide with the id of its proposal.
 */
import { NodeButton } from '../../kit/node-button.js';
import { ProposalCard } from './proposal-card.js';
import type { useProposals } from './use-proposals.js';

/**
 * Taken from the hook's return type, so a change there shows up here as a type error.
 */
type ProposalListProps = Pick<
  ReturnType<typeof useProposals>,
  'proposals' | 'decisions' | 'approvedCount' | 'isApplying' | 'apply' | 'dismiss' | 'decide'
>;

export function ProposalList({
  proposals,
  decisions,
  approvedCount,
  isApplying,
  apply,
  dismiss,
  decide,
}: ProposalListProps) {
  // The hook empties the list after applying and on dismissing, and this line then makes the whole
  // section go away.
  if (proposals.length === 0) return null;
  return (
    <section className="mt-2 flex flex-col gap-2 border-line border-t pt-2">
      <header className="flex items-center justify-between">
        <h4 className="font-medium">Suggested Updates ({proposals.length})</h4>
        <NodeButton look="quiet" onClick={() => void dismiss()}>
          Dismiss
        </NodeButton>
      </header>
      <div className="nowheel flex max-h-80 flex-col gap-2 overflow-y-auto">
        {proposals.map((proposal) => (
          <ProposalCard
            key={proposal.id}
            proposal={proposal}
            decision={decisions[proposal.id]}
            onDecide={(decision) => decide(proposal.id, decision)}
          />
        ))}
      </div>
      {approvedCount > 0 && (
        <NodeButton look="filled" disabled={isApplying} onClick={() => void apply()}>
          {isApplying ? 'Applying...' : `Apply ${approvedCount} Approved`}
        </NodeButton>
      )}
    </section>
  );
}
