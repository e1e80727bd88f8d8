import { sendJson } from '#lib/server/api.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { showToast } from '#lib/window/toast.js';
import { countOf } from '#lib/words/count-of.js';
import type { AcceptedProposals, TimelineEventRequest } from '#shared/profile/timeline.js';
import { forgetProposal, reloadTimeline } from '../use-timeline.js';

export type ProposalEdits = Pick<TimelineEventRequest, 'content' | 'eventDate' | 'eventPrecision'>;

/** Proposals leave the list only once the server has taken the decision. */
export function useProposalDecisions() {
  const { attempt, isRunning } = useAttempts();

  /** Gives whether the server has taken it. */
  const decide = async (id: string, decision: 'accept' | 'reject', edits?: ProposalEdits) => {
    const work = async () => {
      await sendJson('POST', `/api/timeline/proposals/${id}/${decision}`, edits);
      forgetProposal(id);
    };
    const isDone = await attempt(`The proposal could not be ${decision}ed`, work, id);
    // After a refusal, too: it may have been decided on elsewhere.
    if (!isDone || decision === 'accept') void reloadTimeline();
    return isDone;
  };

  return {
    isDeciding: isRunning,
    accept: (id: string, edits?: ProposalEdits) => decide(id, 'accept', edits),
    reject: (id: string) => decide(id, 'reject'),
    isAcceptingAll: isRunning('all'),
    /** Answers whether they are on the timeline now. */
    acceptAll: (minConfidence: number) =>
      attempt(
        'The proposals could not be accepted',
        async () => {
          const path = '/api/timeline/proposals/batch-accept';
          const { acceptedCount } = await sendJson<AcceptedProposals>('POST', path, { minConfidence });
          showToast(`Accepted ${countOf(acceptedCount, 'proposal')}`, 2500, 'success');
          void reloadTimeline();
        },
        'all',
      ),
  };
}
