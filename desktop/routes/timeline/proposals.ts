/*
 * Lists the pending proposals and carries out what the user decides: accepting one, accepting all
 * above a confidence, or rejecting one. Accepting turns a proposal into an event and is recorded
 * as a change, while a rejection is not.
 */
import { Router } from 'express';
import type { AcceptedProposals, TimelineProposalList } from '#shared/profile/timeline.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import type { Proposals } from '../../utils/knowledge/timeline/proposals.js';
import { toGivenText } from '../../utils/system/http/given-text.js';
import { requireEventDate, summarize } from './event-requests.js';

const DEFAULT_MIN_CONFIDENCE = 0.7;

/** Lets the user decide on what was found. */
export function createProposalRoutes(
  { recordChange }: Pick<RouteContext, 'recordChange'>,
  proposals: Proposals,
) {
  const router = Router();

  router.get('/timeline/proposals', async (_req, res) => {
    res.json({ proposals: await proposals.listPending() } satisfies TimelineProposalList);
  });

  router.post('/timeline/proposals/batch-accept', async (req, res) => {
    // The type is checked, not whether the value is truthy, so a threshold of 0 is respected.
    // Without a number 0.7 applies, which takes in 0.7 itself but not 0.69.
    const { minConfidence } = recordOf(req.body);
    const result = await proposals.acceptAll(
      typeof minConfidence === 'number' ? minConfidence : DEFAULT_MIN_CONFIDENCE,
    );
    recordChange('timeline', `Batch accepted ${result.acceptedCount} proposals`);
    res.json(result satisfies AcceptedProposals);
  });

  router.post('/timeline/proposals/:id/accept', async (req, res) => {
    const { content, eventDate, eventPrecision } = recordOf(req.body);
    // Fields in the request replace those of the proposal, and the merged date is checked as a
    // pair. Sending just '2024' for a proposal with precision 'day' is refused, and the proposal
    // stays pending.
    const event = await proposals.acceptProposal(req.params.id, (proposal) => ({
      content: toGivenText(content ?? proposal.content),
      ...requireEventDate({
        eventDate: eventDate ?? proposal.eventDate,
        eventPrecision: eventPrecision ?? proposal.eventPrecision,
      }),
    }));
    // Quotes the event, as the user may have reworded the proposal.
    recordChange('timeline', `Accepted proposal: ${summarize(event.content)}`);
    res.json({ eventId: event.id });
  });

  router.post('/timeline/proposals/:id/reject', async (req, res) => {
    await proposals.rejectProposal(req.params.id);
    res.json({ ok: true });
  });

  return router;
}
