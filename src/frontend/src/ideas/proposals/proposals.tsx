/*
 * Puts two miners side by side as tabs and lets the user start a scan, stop it and review what it
 * proposed. Each miner has its own `useMiner`, with its own proposals, ticks, message and scan,
 * while the chosen tab and whether the review is open are shared. `renderMiner` builds the content
 * of both tabs from that state: introduction and scan button, then the message, then either a link
 * to the pending proposals or the panel that decides on them.
 */
import { History, Sprout } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { Tabs } from '#lib/ui/tabs.js';
import type { IdeaMinerProposal, ProposalMinerProposal } from '#shared/plans/idea-miners.js';
import { MinerIntroduction } from './miner-introduction.js';
import { ProposalReviewPanel } from './proposal-review-panel.js';
import { MINER_NAMES, type MinerTexts, type ProposalKind, useMiner } from './use-miner.js';

const HISTORY_TEXTS: MinerTexts = {
  working: 'Mining your conversation history…',
  // A missing number counts as none. `count` is declared further down, which works because it is
  // read only when a scan has ended, long after the module has loaded.
  describe: ({ proposalsAdded = 0 }) => `Surfaced ${count(proposalsAdded)}. Decide on each below.`,
};

const SEED_TEXTS: MinerTexts = {
  working: 'Synthesizing proposals from your identity…',
  // Without a `mode` in the answer, the name for `processing` is used: 1 proposal then reads
  // "Generated 1 new idea via processing model."
  describe: ({ proposalsAdded = 0, mode }) =>
    `Generated ${count(proposalsAdded)} via ${MINER_NAMES[mode ?? 'processing']}. Decide on each below.`,
};

const count = (ideas: number) => `${ideas} new ${ideas === 1 ? 'idea' : 'ideas'}`;

/** Ideas that models find in past conversations or draw from who the user is, until the user decides on each. */
export function Proposals() {
  // Both hooks run whichever tab is open, so ticks and messages outlive a change of tab, and both
  // tabs can show their counts.
  const history = useMiner<IdeaMinerProposal>('/api/idea-miner', HISTORY_TEXTS);
  const seed = useMiner<ProposalMinerProposal>('/api/proposal-miner', SEED_TEXTS);
  const [kind, setKind] = useState<ProposalKind>('history');
  const [isReviewing, setIsReviewing] = useState(false);

  // A plain function called during render, not a component, so it must not call hooks itself.
  const renderMiner = (miner: typeof history | typeof seed, scanButton: string, busyButton: string) => {
    const pending = miner.proposals.length;
    // Opens the review before the scan starts. With nothing pending the panel stays hidden, and it
    // appears by itself once proposals arrive, without a click on the link.
    const scan = () => {
      setIsReviewing(true);
      void miner.scan.start();
    };
    return (
      <div className="flex flex-col gap-3">
        <MinerIntroduction kind={kind}>
          <Button isBusy={miner.scan.isRunning} onClick={scan}>
            {miner.scan.isRunning ? busyButton : scanButton}
          </Button>
          <StopButton errand={miner.scan} size="normal" />
        </MinerIntroduction>
        {miner.message && (
          <p role="status" className="text-ink-soft text-sm">
            {miner.message}
          </p>
        )}
        {pending > 0 && !isReviewing && (
          <ReviewLink onClick={() => setIsReviewing(true)}>
            Review {pending} pending {pending === 1 ? 'proposal' : 'proposals'} →
          </ReviewLink>
        )}
        {pending > 0 && isReviewing && (
          <ProposalReviewPanel kind={kind} miner={miner} onCollapse={() => setIsReviewing(false)} />
        )}
      </div>
    );
  };

  return (
    <Card label="Proposed ideas" className="pt-2!">
      <Tabs
        label="Where to look for ideas"
        current={kind}
        onChange={(id) => {
          // `Tabs` hands back an id, which is narrowed here to a `ProposalKind`; anything but
          // `seed` means `history`.
          setKind(id === 'seed' ? 'seed' : 'history');
          // The flag is shared by both tabs, so without this the other miner's panel would open
          // unasked.
          setIsReviewing(false);
        }}
        tabs={[
          {
            id: 'history',
            label: 'Mine History',
            icon: <History className="text-sun" />,
            count: history.proposals.length,
            content: renderMiner(history, 'Mine history', 'Mining…'),
          },
          {
            id: 'seed',
            label: 'Seed Ideas',
            icon: <Sprout className="text-rose" />,
            count: seed.proposals.length,
            content: renderMiner(seed, 'Seed ideas', 'Seeding…'),
          },
        ]}
      />
    </Card>
  );
}

/**
 * Looks like a link but is a button, because it opens something in place and leads to no address.
 */
function ReviewLink({ onClick, children }: { onClick: () => void; children: ReactNode }) {
  return (
    <button
      type="button"
      onClick={onClick}
      className="self-start text-info text-sm underline decoration-info/40 underline-offset-4 hover:decoration-info"
    >
      {children}
    </button>
  );
}
