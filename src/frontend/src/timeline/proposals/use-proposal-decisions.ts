import { useState } from 'react';
import type { AcceptedProposals, TimelineEventRequest } from '../../../../shared/timeline.js';
import { sendJson } from '../../lib/api.js';
import { showToast } from '../../lib/toast.js';
import { reasonOf } from '../refusals.js';
import { forgetProposal, reloadTimeline } from '../use-timeline.js';

export type ProposalEdits = Pick<TimelineEventRequest, 'content' | 'eventDate' | 'eventPrecision'>;

/** Proposals leave the list only once the server has taken the decision. */
export function useProposalDecisions() {
  const [busyIds, setBusyIds] = useState<readonly string[]>([]);

  const decide = async (id: string, decision: 'accept' | 'reject', edits?: ProposalEdits) => {
    setBusyIds((ids) => [...ids, id]);
    try {
      await sendJson('POST', `/api/timeline/proposals/${id}/${decision}`, edits);
      forgetProposal(id);
      if (decision === 'accept') void reloadTimeline();
    } catch (error) {
      const fallback = `The proposal could not be ${decision}ed`;
      showToast(reasonOf(error, fallback), 5000, 'error');
      // It may have been decided on elsewhere.
      void reloadTimeline();
    } finally {
      setBusyIds((ids) => ids.filter((each) => each !== id));
    }
  };

  return {
    busyIds,
    accept: (id: string, edits?: ProposalEdits) => decide(id, 'accept', edits),
    reject: (id: string) => decide(id, 'reject'),
    /** Answers whether they are on the timeline now. */
    async acceptAll(minConfidence: number): Promise<boolean> {
      try {
        const path = '/api/timeline/proposals/batch-accept';
        const { acceptedCount } = await sendJson<AcceptedProposals>('POST', path, { minConfidence });
        showToast(`Accepted ${acceptedCount} proposals`, 2500, 'success');
      } catch (error) {
        showToast(reasonOf(error, 'The proposals could not be accepted'), 5000, 'error');
        return false;
      }
      void reloadTimeline();
      return true;
    },
  };
}
