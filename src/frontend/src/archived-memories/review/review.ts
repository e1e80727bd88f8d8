import { create } from 'zustand';
import {
  type ArchiveReview,
  type ArchiveReviewRequest,
  type EmptyReview,
  RESTORED_FROM,
} from '../../../../shared/dream-cycle.js';
import { getJson } from '../../lib/api.js';
import { reloadAnswers } from '../../lib/use-answer.js';
import { createAttempts } from '../../lib/use-attempts.js';
import { ARCHIVE_PATH } from '../change-archive.js';

export type ReviewFindings = Omit<EmptyReview, 'message'> & Pick<ArchiveReview, 'restored' | 'restoreError'>;

/** Asking a model takes minutes, so the review goes on and its result waits when the user leaves the screen. */
const useResult = create<{ result: ReviewFindings | null }>(() => ({ result: null }));
const reviews = createAttempts();

export function useReview() {
  const isRunning = reviews.useIsRunning();
  return { ...useResult(), isScanning: isRunning() };
}

let stopping = new AbortController();

export function startReview(options: ArchiveReviewRequest): Promise<boolean> {
  return reviews.attempt('Scan failed', async () => {
    stopping = new AbortController();
    const { signal } = stopping;
    useResult.setState({ result: null });
    const answer = await getJson<ArchiveReview | EmptyReview>('/api/jobs/dream/review-archived', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(options),
      signal,
    });
    const result: ReviewFindings = { restored: 0, restoreError: null, ...answer };
    // What has been restored already is no choice any more.
    const candidates = result.candidates.filter(
      ({ reviewScore }) => !result.restored || reviewScore < RESTORED_FROM[options.autoRestore],
    );
    useResult.setState({ result: { ...result, candidates } });
    if (result.restored > 0) await reloadAnswers(ARCHIVE_PATH);
  });
}

export function stopReview(): void {
  stopping.abort();
}

/** After some of what was found has been restored. */
export function dropCandidates(ids: readonly string[]): void {
  useResult.setState(({ result }) => ({
    result: result && { ...result, candidates: result.candidates.filter(({ id }) => !ids.includes(id)) },
  }));
}
