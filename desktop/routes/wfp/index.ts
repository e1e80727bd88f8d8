import { Router } from 'express';
import type { RouteContext } from '../../server/route-context.js';
import { apiFetch } from '../../utils/http/api-fetch.js';
import { createOwnAnswers, type InternalFetch } from './own-answers.js';
import { createWfpProfileRoute } from './profile.js';
import { createWfpSearchRoute } from './search.js';
import { createWfpStatsRoute } from './stats.js';
import { createWfpTimelineRoute } from './timeline.js';

type WfpRoutesContext = Pick<RouteContext, 'debugLog' | 'activeProfileId'> & {
  /** Set by tests only. */
  internalFetch?: InternalFetch;
};

/**
 * The Wayfold Protocol, by which other programs on this machine read who the user is. It only reads: everything comes
 * from the interface's own routes, in shapes that stay the same when those change.
 */
export function createWfpRoutes({ debugLog, activeProfileId, internalFetch = apiFetch }: WfpRoutesContext) {
  const answers = createOwnAnswers({ debugLog, internalFetch });
  return Router().use(
    createWfpProfileRoute(answers),
    createWfpSearchRoute(answers, activeProfileId),
    createWfpTimelineRoute(answers),
    createWfpStatsRoute(answers),
  );
}
