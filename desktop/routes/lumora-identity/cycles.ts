/*
 * Lets a user start the revision, the review and the audit of keystones by hand and read the log
 * of what they changed. Each route first finds the profile, then hands its folder to the matching
 * cycle together with the shared options and adds a success flag to the result. Revision and
 * review run as named errands, which supply the stop signal that is passed on to the cycle.
 */
import { type Request, Router } from 'express';
import type {
  KeystoneRevisions,
  PairwiseAuditResult,
  PendingReviewResult,
  RevisionCycleResult,
} from '#shared/lumora/lumora-identity.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { runPairwiseAudit } from '../../utils/assistant/lumora-identity/lumora-keystone-pairwise-merge.js';
import { runPendingReview } from '../../utils/assistant/lumora-identity/lumora-keystone-pending-review.js';
import { runKeystoneRevisionCycle } from '../../utils/assistant/lumora-identity/lumora-keystone-revision.js';
import { readRevisionLog } from '../../utils/assistant/lumora-identity/revision-log.js';
import type { ErrandRun } from '../../utils/jobs/errands/errands.js';
import { withStop } from '../../utils/models/model-policy/with-stop.js';
import type { ProfileFinder } from './identity-requests.js';

/** What Lumora otherwise does at night, at once; and what came of it so far. */
export function createCycleRoutes({
  findProfile,
  errands,
  writeMemo,
  debugLog,
}: Pick<RouteContext, 'errands' | 'writeMemo' | 'debugLog'> & { findProfile: ProfileFinder }) {
  const byHand = { writeMemo, manual: true, log: debugLog };
  const router = Router();

  router.post(
    '/keystones/revise',
    errands.route(nameFor('lumora-revision'), revise, { refusesSecond: true }),
  );
  router.post(
    '/keystones/review-pending',
    errands.route(nameFor('lumora-review'), reviewPending, { refusesSecond: true }),
  );

  async function revise(req: Request, { signal }: ErrandRun) {
    const { profileRoot } = findProfile(req, 'body');
    const result = await runKeystoneRevisionCycle({ profileRoot, ...withStop(byHand, signal) });
    return { success: true, ...result } satisfies { success: true } & RevisionCycleResult;
  }

  async function reviewPending(req: Request, { signal }: ErrandRun) {
    const { profileRoot } = findProfile(req, 'body');
    // An absent or unreadable number becomes NaN and is left out below, so the review uses its own
    // default. Null becomes 0, which is passed on.
    const maxPerRun = Number(recordOf(req.body).maxPerRun);
    const result = await runPendingReview({
      profileRoot,
      ...withStop(byHand, signal),
      ...(Number.isFinite(maxPerRun) && { maxPerRun }),
    });
    return { success: true, ...result } satisfies { success: true } & PendingReviewResult;
  }

  // The audit runs within the request itself and not as an errand, so it gets no stop signal.
  router.post('/keystones/audit-pairwise', async (req, res) => {
    const { profileRoot } = findProfile(req, 'body');
    const result = await runPairwiseAudit({ profileRoot, ...byHand });
    res.json({ success: true, ...result } satisfies { success: true } & PairwiseAuditResult);
  });

  router.get('/keystones/revisions', async (req, res) => {
    const entries = await readRevisionLog(findProfile(req).profileRoot);
    // Without a limit this parses the word "undefined" to NaN, and NaN > 0 is false, so the whole
    // log is returned, as it is for 0 or a negative number.
    const limit = Number.parseInt(String(req.query.limit), 10);
    res.json({
      entries: limit > 0 ? entries.slice(0, limit) : entries,
      total: entries.length,
    } satisfies KeystoneRevisions);
  });

  return router;
}

/** The interface names no profile, as it shows the active one. */
function nameFor(cycle: string): (req: Request) => string {
  // Naming the profile "bob" gives "lumora-revision/bob"; with no profile the cycle's name stands
  // alone, without a slash.
  return ({ body }) => [cycle, textOf(recordOf(body).profileId)].filter(Boolean).join('/');
}
