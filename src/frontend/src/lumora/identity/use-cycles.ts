import type { PendingReviewResult, RevisionCycleResult } from '../../../../shared/lumora-identity.js';
import { ApiError, sendJson } from '../../lib/api.js';
import { useAttempts } from '../../lib/use-attempts.js';
import type { useStatus } from './use-status.js';

type Cycles = Pick<ReturnType<typeof useStatus>, 'tell' | 'tellFailure'> & { reload: () => Promise<void> };

/** Lets Lumora look at her keystones now, as she does each night. That can take a minute. */
export function useCycles({ tell, tellFailure, reload }: Cycles) {
  const { attempt, isRunning } = useAttempts<'review' | 'revision'>(tellFailure);

  async function reviewPending(): Promise<void> {
    tell({ text: 'Lumora is reviewing its pending proposals…' });
    const result = await ask<PendingReviewResult>('/api/lumora/keystones/review-pending');
    tell({ text: describeReview(result) }, 8000);
    await reload();
  }

  async function reviseKeystones(): Promise<void> {
    tell({ text: 'Running revision cycle…' });
    const { ran, reason, reaffirmed, applied } = await ask<RevisionCycleResult>(
      '/api/lumora/keystones/revise',
    );
    const text = ran
      ? `Revision cycle complete: ${reaffirmed ?? 0} reaffirmed, ${applied ?? 0} revised — see Revisions tab`
      : `Revision cycle skipped: ${reason || 'no candidates'}`;
    tell({ text }, 6000);
    await reload();
  }

  return {
    isRunning,
    reviewPending: () => attempt('Pending review error', reviewPending, 'review'),
    reviseKeystones: () => attempt('Revision error', reviseKeystones, 'revision'),
  };
}

/** What the server refuses to do did not run either, and it says why. */
async function ask<Result extends { ran: boolean; reason?: string }>(path: string): Promise<Partial<Result>> {
  try {
    return (await sendJson<Partial<Result> | null>('POST', path)) ?? {};
  } catch (error) {
    if (!(error instanceof ApiError)) throw error;
    return { ran: false, reason: error.message } as Partial<Result>;
  }
}

function describeReview(result: Partial<PendingReviewResult>): string {
  const { ran, reason, reviewed = 0, approved = 0, merged = 0, denied = 0, remaining = 0 } = result;
  if (!ran) return `Pending review skipped: ${reason || 'nothing to review'}`;
  const still = remaining > 0 ? `, ${remaining} still pending` : '';
  return `Lumora reviewed ${reviewed}: ${approved} approved, ${merged} merged, ${denied} denied${still} — see Revisions tab`;
}
