import { useState } from 'react';
import type {
  ProfileProposal,
  ProfileProposals,
  ProposalDecisions,
} from '../../../../../../shared/profile.js';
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
      .map(({ section, currentValue, proposedValue }) => ({ section, currentValue, proposedValue }));

  function clear(): void {
    setProposals([]);
    setDecisions({});
  }

  /** What was rejected is not proposed again. */
  async function dismiss(): Promise<void> {
    const rejected = listDecided('rejected');
    clear();
    if (rejected.length === 0) return;
    await sendJson('POST', '/api/profile/apply-proposals', { approved: [], rejected }).catch((error) =>
      showToast(describeFailure('The rejections were not stored', error), 5000),
    );
  }

  async function propose(): Promise<void> {
    clear();
    setIsProposing(true);
    try {
      const answer = await sendJson<ProfileProposals>('POST', '/api/profile/propose-updates');
      setProposals(answer.proposals);
      if (answer.error) showToast(`Propose failed: ${answer.error}`, 5000);
      else if (answer.proposals.length === 0) showToast('Your profile needs no updates');
    } catch (error) {
      showToast(describeFailure('Propose failed', error), 5000);
    }
    setIsProposing(false);
  }

  async function apply(): Promise<void> {
    setIsApplying(true);
    try {
      const decided: ProposalDecisions = {
        approved: listDecided('approved'),
        rejected: listDecided('rejected'),
      };
      await sendJson('POST', '/api/profile/apply-proposals', decided);
      clear();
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
