import { Check, History, Sprout, X } from 'lucide-react';
import type { IdeaMinerProposal, ProposalMinerProposal } from '../../../../shared/idea-miners.js';
import { formatAge } from '../../lib/format-times.js';
import { nameModel } from '../../lib/model-names.js';
import { Badge } from '../../lib/ui/badge.js';
import { Button, IconButton } from '../../lib/ui/button.js';
import { Row } from '../../lib/ui/list/row.js';
import { RowList } from '../../lib/ui/list/row-list.js';
import { MINER_NAMES, type ProposalKind } from './use-miner.js';

/** What either miner proposes: one has found words of the user's, the other has reasons. */
type Proposal = IdeaMinerProposal | ProposalMinerProposal;

type ProposalReviewPanelProps = {
  kind: ProposalKind;
  miner: {
    proposals: Proposal[];
    ticked: readonly string[];
    toggle: (id: string) => void;
    decide: (decision: 'approve' | 'dismiss', ids: readonly string[]) => Promise<void>;
  };
  onCollapse: () => void;
};

export function ProposalReviewPanel({ kind, miner, onCollapse }: ProposalReviewPanelProps) {
  const { proposals, ticked, toggle, decide } = miner;
  const Icon = kind === 'history' ? History : Sprout;
  const bar = (
    <div className="flex min-h-11 flex-wrap items-center gap-2 border-line border-b px-3 py-2 text-sm">
      <Icon aria-hidden className={`size-4 ${kind === 'history' ? 'text-sun' : 'text-rose'}`} />
      <span className="flex-1">
        {proposals.length} {proposals.length === 1 ? 'proposal' : 'proposals'} to review
      </span>
      {ticked.length > 0 && (
        <>
          <Button size="small" onClick={() => decide('approve', ticked)}>
            Approve {ticked.length}
          </Button>
          <Button size="small" onClick={() => decide('dismiss', ticked)}>
            Dismiss {ticked.length}
          </Button>
        </>
      )}
      <Button size="small" look="quiet" onClick={onCollapse}>
        Collapse
      </Button>
    </div>
  );
  return (
    <RowList label="Proposals" bar={bar}>
      {proposals.map((proposal) => (
        <ProposalRow
          key={proposal.id}
          proposal={proposal}
          isTicked={ticked.includes(proposal.id)}
          onTick={() => toggle(proposal.id)}
          onDecide={(decision) => decide(decision, [proposal.id])}
        />
      ))}
    </RowList>
  );
}

type ProposalRowProps = {
  proposal: Proposal;
  isTicked: boolean;
  onTick: () => void;
  onDecide: (decision: 'approve' | 'dismiss') => void;
};

function ProposalRow({ proposal, isTicked, onTick, onDecide }: ProposalRowProps) {
  const { summary } = proposal;
  const context = 'context' in proposal && proposal.context;
  const reasoning = 'reasoning' in proposal && proposal.reasoning;
  return (
    <Row
      lead={
        <input
          type="checkbox"
          aria-label={`Select ${summary}`}
          checked={isTicked}
          onChange={onTick}
          className="size-4"
        />
      }
      title={
        <div className="flex items-start gap-2">
          <span className="min-w-0 flex-1">{summary}</span>
          <IconButton
            size="small"
            label="Approve — adds to active list"
            className="-my-0.5 text-good!"
            onClick={() => onDecide('approve')}
          >
            <Check />
          </IconButton>
          <IconButton
            size="small"
            label="Dismiss — won't be re-proposed"
            className="-my-0.5"
            onClick={() => onDecide('dismiss')}
          >
            <X />
          </IconButton>
        </div>
      }
      detail={
        <>
          {context && <p className="italic">"{context}"</p>}
          {reasoning && (
            <p>
              <span className="text-ink-faint">Why this fits:</span> {reasoning}
            </p>
          )}
        </>
      }
      facts={<ProposalFacts proposal={proposal} />}
      isTicked={isTicked}
    />
  );
}

function ProposalFacts({ proposal }: { proposal: Proposal }) {
  const { theme, confidence } = proposal;
  return (
    <>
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
    </>
  );
}
