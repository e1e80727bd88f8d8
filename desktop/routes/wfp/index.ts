import { Router } from 'express';
import type { RouteContext } from '../../server/route-context.js';
import { createOwnAnswers } from './own-answers.js';
import { createWfpProfileRoute } from './profile.js';
import { createWfpSearchRoute } from './search.js';
import { createWfpStatsRoute } from './stats.js';
import { createWfpTimelineRoute } from './timeline.js';

/**
 * The Wayfold Protocol, by which other programs on this machine read who the user is. It only reads: everything comes
 * from the interface's own routes, in shapes that stay the same when those change.
 */
export function createWfpRoutes({
  debugLog,
  activeProfileId,
}: Pick<RouteContext, 'debugLog' | 'activeProfileId'>) {
  const answers = createOwnAnswers(debugLog);
  return Router().use(
    createWfpProfileRoute(answers),
    createWfpSearchRoute(answers, { activeProfileId }),
    createWfpTimelineRoute(answers),
    createWfpStatsRoute(answers),
  );
}
