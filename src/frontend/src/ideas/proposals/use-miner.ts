import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { loadAnswer, reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { useErrand } from '#lib/work/use-errand.js';
import type {
  ApprovedProposals,
  MinedProposal,
  MinedProposals,
  MinerMode,
  ProposalMinerScan,
} from '#shared/plans/idea-miners.js';

/** Ideas come out of what the user once said (`history`), or of who they are (`seed`). */
export type ProposalKind = 'history' | 'seed';

/** Whose model has proposed something. */
export const MINER_NAMES: Record<MinerMode, string> = { lumora: 'Lumora', processing: 'processing model' };

/** The miner of past conversations answers no `mode`. */
type ScanAnswer = Partial<ProposalMinerScan>;

export type MinerTexts = {
  /** While it looks. */
  working: string;
  /** What was found. The server's own words send everybody to the screen that is open here. */
  describe: (answer: ScanAnswer) => string;
};

/** What one of the two miners proposes, and what the user has ticked of it. */
export function useMiner<Proposal extends MinedProposal>(
  path: '/api/idea-miner' | '/api/proposal-miner',
  { working, describe }: MinerTexts,
) {
  const { data } = useAnswer<MinedProposals<Proposal>>(`${path}/proposals`);
  const proposals = data?.proposals ?? [];
  const [message, setMessage] = useState<string | null>(null);
  /** Why the last decision could not be kept. The message of the scan comes back after it. */
  const [failure, setFailure] = useState<string | null>(null);
  const { attempt } = useAttempts(setFailure);
  const [ticked, setTicked] = useState<readonly string[]>([]);
  const scan = useErrand<ScanAnswer>(path.slice('/api/'.length), {
    path: `${path}/scan`,
    failure: { otherwise: 'Scan failed.', elsewhere: 'No ideas were found' },
    tell(outcome) {
      setFailure(null);
      setMessage(outcome);
    },
    onDone: (answer) => setMessage((!answer.proposalsAdded && answer.message) || describe(answer)),
    changes: [path],
  });

  async function decide(decision: 'approve' | 'dismiss', ids: readonly string[]): Promise<void> {
    if (ids.length === 0) return;
    const work = async () => {
      const body = { ids };
      const { approved = ids.length } = await sendJson<Partial<ApprovedProposals>>(
        'POST',
        `${path}/${decision}`,
        body,
      );
      if (approved < ids.length) await requireGone(ids);
      setTicked((all) => all.filter((id) => !ids.includes(id)));
    };
    await attempt('Save failed', () => work().finally(() => reloadAnswers(path, '/api/ideas')), ids.join());
  }

  /** The server goes on past a proposal that it could not add, which then still waits. Others were decided on elsewhere. */
  async function requireGone(ids: readonly string[]): Promise<void> {
    const waiting = (await loadAnswer<MinedProposals<Proposal>>(`${path}/proposals`)).proposals;
    const count = waiting.filter(({ id }) => ids.includes(id)).length;
    if (count > 0) throw new Error(`${count} of ${ids.length} could not be added to your ideas. Try again.`);
  }

  return {
    proposals,
    scan,
    message: scan.isRunning ? (scan.progress ?? working) : (failure ?? message),
    ticked: ticked.filter((id) => proposals.some((proposal) => proposal.id === id)),
    toggle: (id: string) =>
      setTicked((all) => (all.includes(id) ? all.filter((other) => other !== id) : [...all, id])),
    decide,
  };
}
