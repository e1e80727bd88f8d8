import { dirname, join } from 'node:path';
import { Router } from 'express';
import type { RouteContext } from '../../server/route-context.js';
import { createInternalJobs } from '../../utils/jobs/internal-jobs.js';
import { createJobHelpers } from '../../utils/jobs/job-helpers.js';
import { createJobHistory } from '../../utils/jobs/job-history.js';
import { createJobRegistry } from '../../utils/jobs/job-registry.js';
import { createJobListRoutes } from './job-list.js';
import { createSingleJobRoutes } from './single-job.js';

/** Background work. The router carries `jobHelpers`, by which other features register theirs. */
export function createJobRoutes({ debugLog, debugLogPath }: Pick<RouteContext, 'debugLog' | 'debugLogPath'>) {
  const history = createJobHistory({ path: join(dirname(debugLogPath), 'job-history.jsonl') });
  const registry = createJobRegistry({ history, debugLog });
  const { startJob } = createInternalJobs({ registry });

  const router = Router().use(
    createJobListRoutes({ registry, history, startJob }),
    // Comes last: its paths with `:id` would also take those of the others.
    createSingleJobRoutes({ registry }),
  );
  return Object.assign(router, { jobHelpers: createJobHelpers(registry) });
}
