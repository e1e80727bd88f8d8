/*
 * Shows the waiting proposals of one miner as a list, each with its summary, its grounds, its
 * facts and its own approve and dismiss buttons. It keeps no state: proposals, ticks and both
 * actions come in through `miner`, and the next render shows what they changed. The buttons for
 * single rows and those for the ticked group go through the same `decide`, only with different
 * ids. `Grounds` and `ProposalFacts` tell the two proposal types apart by the fields that are
 * present, since `kind` isn't handed to them.
 */
import { Check, History, Sprout, X } from 'lucide-react';
import { Badge } from '#lib/ui/badge.js';
import { Button } from '#lib/ui/button.js';
import { formatAge } from '#lib/words/format-times.js';
import { nameModel } from '#lib/words/model-names.js';
import type { IdeaMinerProposal, ProposalMinerProposal } from '#shared/plans/idea-miners.js';
import { MINER_NAMES, type ProposalKind } from './use-miner.js';

/** What either miner proposes: one has found words of the user's, the other has reasons. */
type Proposal = IdeaMinerProposal | ProposalMinerProposal;

/**
 * `miner` names only the part of what `useMiner` returns that is needed here, so the results for
 * either proposal type fit it.
 */
type ProposalReviewPanelProps = {
  kind: ProposalKind;
  miner: {
    proposals: Proposal[];
    /**
     * Ids, not proposals. `useMiner` has already dropped ids that no longer wait, so the length
     * can stand on the group buttons as it is.
     */
    ticked: readonly string[];
    toggle: (id: string) => void;
    /**
     * Takes one id or many. `useMiner` ignores an empty list and, after success, unticks just the
     * ids it was given, so deciding on one row leaves the other ticks alone.
     */
    decide: (decision: 'approve' | 'dismiss', ids: readonly string[]) => Promise<void>;
  };
  onCollapse: () => void;
};

/** For the user to decide on each proposal, or on those that they have ticked. */
export function ProposalReviewPanel({ kind, miner, onCollapse }: ProposalReviewPanelProps) {
  const { proposals, ticked, toggle, decide } = miner;
  // Matches the icon of the tab that the panel stands in.
  const Icon = kind === 'history' ? History : Sprout;
  return (
    <div className="border-line border-t pt-3">
      <div className="flex items-center gap-2 text-sm">
        <Icon aria-hidden className={`size-4 ${kind === 'history' ? 'text-sun' : 'text-rose'}`} />
        <span className="flex-1 font-medium">
          {proposals.length} {proposals.length === 1 ? 'proposal' : 'proposals'} to review
        </span>
        <Button size="small" look="quiet" className="-mr-2.5" onClick={onCollapse}>
          Collapse
        </Button>
      </div>
      {ticked.length > 0 && (
        <div className="mt-2 flex gap-2">
          <Button size="small" onClick={() => decide('approve', ticked)}>
            Approve {ticked.length}
          </Button>
          <Button size="small" onClick={() => decide('dismiss', ticked)}>
            Dismiss {ticked.length}
          </Button>
        </div>
      )}
      <ul aria-label="Proposals" className="mt-3 flex flex-col gap-4">
        {proposals.map((proposal) => (
          <li key={proposal.id} className="flex items-start gap-3">
            <input
              type="checkbox"
              aria-label={`Select ${proposal.summary}`}
              checked={ticked.includes(proposal.id)}
              onChange={() => toggle(proposal.id)}
              className="mt-1 size-4"
            />
            <div className="min-w-0 flex-1 break-words">
              <p>{proposal.summary}</p>
              <Grounds proposal={proposal} />
              <ProposalFacts proposal={proposal} />
              <div className="mt-1.5 flex gap-1">
                <Button
                  size="small"
                  title="Approve — adds to active list"
                  onClick={() => decide('approve', [proposal.id])}
                >
                  <Check className="text-good" /> Approve
                </Button>
                <Button
                  size="small"
                  look="quiet"
                  title="Dismiss — won't be re-proposed"
                  onClick={() => decide('dismiss', [proposal.id])}
                >
                  <X /> Dismiss
                </Button>
              </div>
            </div>
          </li>
        ))}
      </ul>
    </div>
  );
}

/** The user's own words, or why it fits them. */
function Grounds({ proposal }: { proposal: Proposal }) {
  // The presence of the field picks the type, not its value. A proposal with empty reasoning
  // therefore ends here and never reaches `context`, which belongs to the other type.
  if ('reasoning' in proposal) {
    if (!proposal.reasoning) return null;
    return (
      <p className="text-ink-faint text-sm">
        <span className="text-ink-soft">Why this fits:</span> {proposal.reasoning}
      </p>
    );
  }
  return proposal.context ? <p className="text-ink-faint text-sm italic">"{proposal.context}"</p> : null;
}

/**
 * Every fact is optional and leaves no gap when missing. A `generatedBy` that `MINER_NAMES`
 * doesn't know is shown under the name for `processing`.
 */
function ProposalFacts({ proposal }: { proposal: Proposal }) {
  // Confidence is a fraction: 0.876 becomes 88%. It is tested by type below, not by truth, so that
  // a confidence of 0 still shows as 0%.
  const { theme, confidence } = proposal;
  return (
    <p className="mt-1 flex flex-wrap items-center gap-x-2 gap-y-1 text-ink-faint text-xs">
      {theme && <Badge>{theme}</Badge>}
      {'sourceTimestamp' in proposal && proposal.sourceTimestamp && (
        <span>from {formatAge(proposal.sourceTimestamp)}</span>
      )}
      {'generatedBy' in proposal && proposal.generatedBy && (
        <span className={proposal.generatedBy === 'lumora' ? 'text-rose' : undefined}>
          via {MINER_NAMES[proposal.generatedBy] ?? MINER_NAMES.processing}
          {proposal.modelId && ` (${nameModel(proposal.modelId)})`}
        </span>
      )}
      {typeof confidence === 'number' && <span>· {Math.round(confidence * 100)}% confidence</span>}
    </p>
  );
}
