/*
 * Runs the search for profile updates and keeps the user's decision on each proposal by its id.
 * The proposals live in the errand's result and the decisions in local state, so clear has to
 * empty both. Applying and dismissing post to the same path, but applying waits for the server
 * before it clears, while dismissing clears first.
 */
import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { toastFailure, useAttempts } from '#lib/server/use-attempts.js';
import { showToast } from '#lib/window/toast.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { ProfileProposals, ProposalDecisions } from '#shared/profile/profile.js';

export type Decision = 'approved' | 'rejected';

/** Suggested changes of the profile, which the user decides on one by one. */
export function useProposals(onApplied: () => Promise<unknown>) {
  const [decisions, setDecisions] = useState<Record<string, Decision>>({});
  const { attempt, isRunning } = useAttempts<'apply' | 'dismiss'>();
  const search = useErrand<ProfileProposals>('profile-updates', {
    path: '/api/profile/propose-updates',
    failure: 'Propose failed',
    // A finished search can still carry an error, which goes before the message about an empty
    // list.
    onDone({ proposals, error }) {
      if (error) toastFailure(new Error(error), 'Propose failed');
      else if (proposals.length === 0) showToast('Your profile needs no updates');
    },
  });
  const proposals = search.result?.proposals ?? [];

  // Undecided proposals land in neither list. With one approved and one untouched, only the first
  // is sent, cut down to its section and two values.
  const listDecided = (decision: Decision) =>
    proposals
      .filter(({ id }) => decisions[id] === decision)
      .map(({ section, currentValue, proposedValue }) => ({ section, currentValue, proposedValue }));

  function clear(): void {
    void search.keep((found) => ({ ...found, proposals: [] }));
    setDecisions({});
  }

  /** What was rejected is not proposed again. */
  async function dismiss(): Promise<void> {
    const rejected = listDecided('rejected');
    // The list goes at once, without waiting for the server. A failed request does not bring it
    // back.
    clear();
    if (rejected.length === 0) return;
    const work = () => sendJson('POST', '/api/profile/apply-proposals', { approved: [], rejected });
    await attempt('The rejections were not stored', work, 'dismiss');
  }

  async function apply(): Promise<void> {
    const decided: ProposalDecisions = {
      approved: listDecided('approved'),
      rejected: listDecided('rejected'),
    };
    // If this throws, the lines below do not run, so the proposals and decisions remain for
    // another try.
    await sendJson('POST', '/api/profile/apply-proposals', decided);
    clear();
    await onApplied();
  }

  return {
    proposals,
    decisions,
    approvedCount: listDecided('approved').length,
    search,
    isApplying: isRunning('apply'),
    propose() {
      // Old decisions must not carry over to new proposals that happen to have the same id.
      setDecisions({});
      void search.start();
    },
    apply: () => attempt('Apply proposals failed', apply, 'apply'),
    dismiss,
    // Replaces an earlier decision on the same proposal and keeps the rest.
    decide: (id: string, decision: Decision) => setDecisions({ ...decisions, [id]: decision }),
  };
}
