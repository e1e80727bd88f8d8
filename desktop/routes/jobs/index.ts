import { dirname, join } from 'node:path';
import { Router } from 'express';
import type { RouteContext } from '../../server/route-context.js';
import { createDreamCycleJob } from '../../utils/dream-cycle/dream-cycle-job.js';
import type { DreamServices } from '../../utils/dream-cycle/dream-run.js';
import { createEmbedIndexJob } from '../../utils/embedding-index/embed-index-job.js';
import { createInternalJobs } from '../../utils/jobs/internal-jobs.js';
import { createJobHelpers, type JobHelpers } from '../../utils/jobs/job-helpers.js';
import { createJobHistory } from '../../utils/jobs/job-history.js';
import { createJobRegistry } from '../../utils/jobs/job-registry.js';
import { createDreamCycleRoutes } from './dream-cycle.js';
import { createDreamSettingsRoutes } from './dream-settings.js';
import { createEmbeddingRoutes } from './embeddings.js';
import { createJobListRoutes } from './job-list.js';
import { createSingleJobRoutes } from './single-job.js';

export { parseReflectionVerdict } from '../../utils/dream-cycle/persona/parse-reflection-verdict.js';
export { selectReflectionEntries } from '../../utils/dream-cycle/persona/select-reflection-entries.js';

type JobRoutesContext = Pick<RouteContext, 'debugLog'> & DreamServices;

/** Background work. The router carries `jobHelpers`, by which other features register theirs. */
export function createJobRoutes(context: JobRoutesContext) {
  const { debugLog, debugLogPath, memoryManager } = context;
  const history = createJobHistory({ path: join(dirname(debugLogPath), 'job-history.jsonl') });
  const registry = createJobRegistry({ history, debugLog });
  const { startJob } = createInternalJobs({
    registry,
    bodies: {
      'embed-index': createEmbedIndexJob(context),
      'dream-cycle': createDreamCycleJob(context),
    },
  });

  const router = Router().use(
    createJobListRoutes({ registry, history, startJob }),
    createEmbeddingRoutes({ memoryManager, startJob }),
    createDreamCycleRoutes({ ...context, startJob }),
    createDreamSettingsRoutes(context),
    // Comes last: its paths with `:id` would also take those of the others.
    createSingleJobRoutes({ registry }),
  );
  const jobHelpers: JobHelpers = { ...createJobHelpers(registry), startJob };
  return Object.assign(router, { jobHelpers });
}
