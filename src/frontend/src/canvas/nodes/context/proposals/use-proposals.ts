import { useState } from 'react';
import type {
  ProfileProposal,
  ProfileProposals,
  ProposalDecisions,
} from '../../../../../../shared/profile.js';
import { sendJson } from '../../../../lib/api.js';
import { showToast } from '../../../../lib/toast.js';
import { useAttempts } from '../../../../lib/use-attempts.js';

export type Decision = 'approved' | 'rejected';

/** Suggested changes of the profile, which the user decides on one by one. */
export function useProposals(onApplied: () => Promise<unknown>) {
  const [proposals, setProposals] = useState<ProfileProposal[]>([]);
  const [decisions, setDecisions] = useState<Record<string, Decision>>({});
  const { attempt, isRunning } = useAttempts<'propose' | 'apply' | 'dismiss'>();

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
    const work = () => sendJson('POST', '/api/profile/apply-proposals', { approved: [], rejected });
    await attempt('The rejections were not stored', work, 'dismiss');
  }

  async function propose(): Promise<void> {
    clear();
    const answer = await sendJson<ProfileProposals>('POST', '/api/profile/propose-updates');
    setProposals(answer.proposals);
    if (answer.error) throw new Error(answer.error);
    if (answer.proposals.length === 0) showToast('Your profile needs no updates');
  }

  async function apply(): Promise<void> {
    const decided: ProposalDecisions = {
      approved: listDecided('approved'),
      rejected: listDecided('rejected'),
    };
    await sendJson('POST', '/api/profile/apply-proposals', decided);
    clear();
    await onApplied();
  }

  return {
    proposals,
    decisions,
    approvedCount: listDecided('approved').length,
    isProposing: isRunning('propose'),
    isApplying: isRunning('apply'),
    propose: () => attempt('Propose failed', propose, 'propose'),
    apply: () => attempt('Apply proposals failed', apply, 'apply'),
    dismiss,
    decide: (id: string, decision: Decision) => setDecisions({ ...decisions, [id]: decision }),
  };
}
