import { create } from 'zustand';
import {
  type ArchiveReview,
  type ArchiveReviewRequest,
  type EmptyReview,
  RESTORED_FROM,
} from '../../../../shared/dream-cycle.js';
import { errorMessage } from '../../../../shared/unknown-values.js';
import { ApiError, getJson } from '../../lib/api.js';
import { showToast } from '../../lib/toast.js';
import { reloadAnswers } from '../../lib/use-answer.js';
import { ARCHIVE_PATH } from '../change-archive.js';

export type ReviewFindings = Omit<EmptyReview, 'message'> & Pick<ArchiveReview, 'restored' | 'restoreError'>;

type ReviewState = { isScanning: boolean; result: ReviewFindings | null };

/** Asking a model takes minutes, so the review goes on and its result waits when the user leaves the screen. */
export const useReview = create<ReviewState>(() => ({ isScanning: false, result: null }));

let stopping = new AbortController();

export async function startReview(options: ArchiveReviewRequest): Promise<void> {
  stopping = new AbortController();
  const { signal } = stopping;
  useReview.setState({ isScanning: true, result: null });
  try {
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
    useReview.setState({ result: { ...result, candidates } });
    if (result.restored > 0) await reloadAnswers(ARCHIVE_PATH);
  } catch (error) {
    if (!signal.aborted) {
      const what = error instanceof ApiError ? 'Scan failed' : 'Scan error';
      showToast(`${what}: ${errorMessage(error)}`, 5000, 'error');
    }
  } finally {
    useReview.setState({ isScanning: false });
  }
}

export function stopReview(): void {
  stopping.abort();
}

/** After some of what was found has been restored. */
export function dropCandidates(ids: readonly string[]): void {
  useReview.setState(({ result }) => ({
    result: result && { ...result, candidates: result.candidates.filter(({ id }) => !ids.includes(id)) },
  }));
}
