import { dirname, join } from 'node:path';
import { Router } from 'express';
import type { RouteContext } from '../../server/route-context.js';
import { createEmbedIndexJob } from '../../utils/embedding-index/embed-index-job.js';
import { createInternalJobs } from '../../utils/jobs/internal-jobs.js';
import { createJobHelpers, type JobHelpers } from '../../utils/jobs/job-helpers.js';
import { createJobHistory } from '../../utils/jobs/job-history.js';
import { createJobRegistry } from '../../utils/jobs/job-registry.js';
import { createEmbeddingRoutes } from './embeddings.js';
import { createJobListRoutes } from './job-list.js';
import { createSingleJobRoutes } from './single-job.js';

type JobRoutesContext = Pick<RouteContext, 'debugLog' | 'debugLogPath' | 'memoryManager' | 'resolvedPaths'>;

/** Background work. The router carries `jobHelpers`, by which other features register theirs. */
export function createJobRoutes(context: JobRoutesContext) {
  const { debugLog, debugLogPath, memoryManager } = context;
  const history = createJobHistory({ path: join(dirname(debugLogPath), 'job-history.jsonl') });
  const registry = createJobRegistry({ history, debugLog });
  const { startJob } = createInternalJobs({
    registry,
    bodies: { 'embed-index': createEmbedIndexJob(context) },
  });

  const router = Router().use(
    createJobListRoutes({ registry, history, startJob }),
    createEmbeddingRoutes({ memoryManager, startJob }),
    // Comes last: its paths with `:id` would also take those of the others.
    createSingleJobRoutes({ registry }),
  );
  const jobHelpers: JobHelpers = { ...createJobHelpers(registry), startJob };
  return Object.assign(router, { jobHelpers });
}
