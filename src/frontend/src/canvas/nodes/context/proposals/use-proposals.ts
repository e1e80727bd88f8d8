import { useState } from 'react';
import { sendJson } from '../../../../lib/api.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { listIn } from '../../../graph/node-fields.js';
import { describeFailure } from '../describe-failure.js';

/** A change of the profile that a model suggests after reading the latest memories. */
export type Proposal = {
  id: string;
  /** The dotted path of the field, such as `core_profile.primary_focus`. */
  section: string;
  sectionLabel: string;
  currentValue: unknown;
  proposedValue: unknown;
  rationale?: string;
  /** From 0 to 1. */
  confidence: number;
};

export type Decision = 'approved' | 'rejected';

/** Suggested changes of the profile, which the user decides on one by one. */
export function useProposals(onApplied: () => Promise<void>) {
  const { showToast } = useCanvas();
  const [proposals, setProposals] = useState<Proposal[]>([]);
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
      const { proposals } = await sendJson<{ proposals?: Proposal[] }>(
        'POST',
        '/api/profile/propose-updates',
      );
      setProposals(listIn(proposals) as Proposal[]);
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
