/*
 * Offers two errands, the review of pending proposals and the revision of keystones, and puts
 * their results into words for the status line. Both report through the `tell` and `tellFailure`
 * of the caller, so the later message replaces the earlier one. `running` is the text to show
 * while one of them is at work, or null.
 */
import { useErrand } from '#lib/work/use-errand.js';
import type { PendingReviewResult, RevisionCycleResult } from '#shared/lumora/lumora-identity.js';
import type { useStatus } from './use-status.js';

const SHOWN_ON_THIS_SCREEN = ['/api/lumora/'];

/** Lets Lumora look at her keystones now, as she does each night. That can take a minute. */
export function useCycles({ tell, tellFailure }: Pick<ReturnType<typeof useStatus>, 'tell' | 'tellFailure'>) {
  const review = useErrand<Partial<PendingReviewResult>>('lumora-review', {
    path: '/api/lumora/keystones/review-pending',
    failure: 'Pending review error',
    tell: tellFailure,
    onDone: (result) => tell({ text: describeReview(result) }, 8000),
    changes: SHOWN_ON_THIS_SCREEN,
  });
  const revision = useErrand<Partial<RevisionCycleResult>>('lumora-revision', {
    path: '/api/lumora/keystones/revise',
    failure: 'Revision error',
    tell: tellFailure,
    onDone: (result) => tell({ text: describeRevision(result) }, 6000),
    changes: SHOWN_ON_THIS_SCREEN,
  });
  // One line has room for one text: if both run, the review is named.
  const running = review.isRunning
    ? 'Lumora is reviewing its pending proposals…'
    : revision.isRunning
      ? 'Running revision cycle…'
      : null;
  return { review, revision, running };
}

function describeReview(result: Partial<PendingReviewResult>): string {
  // The answer may lack fields, so each missing count is taken as 0 and the sums below never
  // become NaN.
  const { ran, reason, reviewed = 0, approved = 0, merged = 0, denied = 0, remaining = 0 } = result;
  if (!ran) return `Pending review skipped: ${reason || 'nothing to review'}`;
  // The review ran but settled nothing, which is told apart from one that was skipped.
  if (approved + merged + denied === 0)
    return 'Lumora has decided nothing this time. The proposals still wait for her, or for you.';
  const still = remaining > 0 ? `, ${remaining} still pending` : '';
  // With 5 reviewed, 2 approved, 1 merged, 1 denied and 1 remaining: "Lumora reviewed 5: 2
  // approved, 1 merged, 1 denied, 1 still pending", then the pointer to the tab.
  return `Lumora reviewed ${reviewed}: ${approved} approved, ${merged} merged, ${denied} denied${still} — see Revisions tab`;
}

function describeRevision({
  ran,
  reason,
  reaffirmed = 0,
  applied = 0,
}: Partial<RevisionCycleResult>): string {
  // "Revised" is the count `applied`; the reaffirmed ones are counted apart.
  return ran
    ? `Revision cycle complete: ${reaffirmed} reaffirmed, ${applied} revised — see Revisions tab`
    : `Revision cycle skipped: ${reason || 'no candidates'}`;
}
