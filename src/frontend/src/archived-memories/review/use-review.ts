import { useErrand } from '#lib/work/use-errand.js';
import {
  type ArchiveReview,
  type EmptyReview,
  RESTORED_FROM,
  type RestoreCandidate,
} from '#shared/memory/dream-cycle.js';
import { ARCHIVE_PATH } from '../change-archive.js';

type Answer = ArchiveReview | EmptyReview;

export type ReviewFindings = Omit<EmptyReview, 'message'> & Pick<ArchiveReview, 'restored' | 'restoreError'>;

/** Has a model look at a part of the archive again. */
export function useReview() {
  const review = useErrand<Answer>('archive-review', {
    path: '/api/jobs/dream/review-archived',
    failure: 'Scan failed',
    changes: [ARCHIVE_PATH],
  });
  return {
    review,
    findings: review.result && describe(review.result),
    /** After some of what was found has been restored. */
    dropCandidates: (ids: readonly string[]) =>
      void review.keep((result) => ({
        ...result,
        candidates: result.candidates.filter(({ id }) => !ids.includes(id)),
        // What came of the reading is told as long as its result is shown.
        restored: ('restored' in result ? result.restored : 0) + ids.length,
      })),
    /** Once their restoring is taken back. */
    returnCandidates: (returned: readonly RestoreCandidate[]) =>
      void review.keep((result) => ({
        ...result,
        candidates: [...result.candidates, ...returned].sort((a, b) => b.reviewScore - a.reviewScore),
        restored: ('restored' in result ? result.restored : 0) - returned.length,
      })),
  };
}

function describe(answer: Answer): ReviewFindings {
  if ('message' in answer) return { restored: 0, restoreError: null, ...answer };
  // What has been restored already is no choice any more.
  const isLeft = ({ reviewScore }: ArchiveReview['candidates'][number]) =>
    !answer.restored || reviewScore < RESTORED_FROM[answer.autoRestore];
  return { ...answer, candidates: answer.candidates.filter(isLeft) };
}
