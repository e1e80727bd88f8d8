import { useState } from 'react';
import type { ProfileProposal, ProfileProposals } from '../../../../../../shared/profile.js';
import { sendJson } from '../../../../lib/api.js';
import { showToast } from '../../../../lib/toast.js';
import { describeFailure } from '../describe-failure.js';

export type Decision = 'approved' | 'rejected';

/** Suggested changes of the profile, which the user decides on one by one. */
export function useProposals(onApplied: () => Promise<void>) {
  const [proposals, setProposals] = useState<ProfileProposal[]>([]);
  const [decisions, setDecisions] = useState<Record<string, Decision>>({});
  const [isProposing, setIsProposing] = useState(false);
  const [isApplying, setIsApplying] = useState(false);

  const listDecided = (decision: Decision) =>
    proposals
      .filter(({ id }) => decisions[id] === decision)
      .map(({ section, proposedValue }) => ({ section, proposedValue }));

  function dismiss(): void {
    setProposals([]);
    setDecisions({});
  }

  async function propose(): Promise<void> {
    dismiss();
    setIsProposing(true);
    try {
      const { proposals } = await sendJson<ProfileProposals>('POST', '/api/profile/propose-updates');
      setProposals(proposals);
    } catch (error) {
      showToast(describeFailure('Propose failed', error), 5000);
    }
    setIsProposing(false);
  }

  async function apply(): Promise<void> {
    setIsApplying(true);
    try {
      const decided = { approved: listDecided('approved'), rejected: listDecided('rejected') };
      await sendJson('POST', '/api/profile/apply-proposals', decided);
      dismiss();
      await onApplied();
    } catch (error) {
      showToast(describeFailure('Apply proposals failed', error), 5000);
    }
    setIsApplying(false);
  }

  return {
    proposals,
    decisions,
    approvedCount: listDecided('approved').length,
    isProposing,
    isApplying,
    propose,
    apply,
    dismiss,
    decide: (id: string, decision: Decision) => setDecisions({ ...decisions, [id]: decision }),
  };
}
