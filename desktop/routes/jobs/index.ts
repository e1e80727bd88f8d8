/*
 * Assembles background work: it builds the history, the registry and the internal jobs, then the
 * nightly schedule, and mounts the routes that use them. The one registry is shared by internal
 * jobs, the routes and the helpers for other features, so that a job started in one place is seen
 * in the others. Building it also has effects: a timer for the startup processing is set, and
 * imports left unfinished by an earlier run are told.
 */
import { dirname, join } from 'node:path';
import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { createConsolidationJob } from '../../utils/jobs/consolidation/consolidation-job.js';
import { createConsolidationPreviewJob } from '../../utils/jobs/consolidation/preview-job.js';
import { createDreamCycleJob } from '../../utils/jobs/dream-cycle/dream-cycle-job.js';
import type { DreamServices } from '../../utils/jobs/dream-cycle/dream-run.js';
import { createEmbedIndexJob } from '../../utils/jobs/embedding-index/embed-index-job.js';
import { createNightlySchedule } from '../../utils/jobs/nightly/nightly-schedule.js';
import type { BackgroundJob } from '../../utils/jobs/registry/background-job.js';
import { createInternalJobs } from '../../utils/jobs/registry/internal-jobs.js';
import { createJobHelpers, type JobHelpers } from '../../utils/jobs/registry/job-helpers.js';
import { createJobHistory } from '../../utils/jobs/registry/job-history.js';
import { createJobRegistry } from '../../utils/jobs/registry/job-registry.js';
import { createUnfinishedImports } from '../../utils/jobs/registry/unfinished-imports.js';
import { createOwnRecords } from '../../utils/system/profiles/own-records.js';
import { createConsolidationRoutes } from './consolidation.js';
import { createDreamCycleRoutes } from './dream-cycle.js';
import { createDreamSettingsRoutes } from './dream-settings.js';
import { createEmbeddingRoutes } from './embeddings.js';
import { createErrandRoutes } from './errands.js';
import { createJobListRoutes } from './job-list.js';
import { createNightlyRoutes } from './nightly.js';
import { createSingleJobRoutes } from './single-job.js';

export { parseReflectionVerdict } from '../../utils/jobs/dream-cycle/persona/parse-reflection-verdict.js';
export { selectReflectionEntries } from '../../utils/jobs/dream-cycle/persona/select-reflection-entries.js';

type JobRoutesContext = Pick<
  RouteContext,
  'clock' | 'debugLog' | 'desktopApp' | 'errands' | 'getProfileDir' | 'reloadAnswers' | 'windowTopics'
> &
  DreamServices;

/** The start of the application has enough to do. */
const STARTUP_PROCESSING_DELAY_MS = 45_000;

/** Background work. The router carries `jobHelpers`, by which other features register theirs. */
export function createJobRoutes(context: JobRoutesContext) {
  const { debugLog, debugLogPath, memoryManager, reloadAnswers } = context;
  // The history lies beside the debug log, whichever folder that is in.
  const history = createJobHistory({
    path: join(dirname(debugLogPath), 'job-history.jsonl'),
    ownRecords: createOwnRecords(context),
  });
  const registry = createJobRegistry({ history, debugLog, onEnd: () => reloadAnswers('') });
  // A consolidation starts other jobs when it ends.
  const startJob = (type: string, options?: JsonRecord): BackgroundJob => jobs.startJob(type, options);
  // `startJob` above refers to `jobs` before it exists. This works because the arrow looks it up
  // when called; a job body that called it while being created here would throw.
  const jobs = createInternalJobs({
    registry,
    history,
    notifications: context.notificationStore,
    bodies: {
      'consolidation-write': createConsolidationJob({ ...context, startJob }),
      'consolidation-dryrun': createConsolidationPreviewJob(context),
      'embed-index': createEmbedIndexJob(context),
      'dream-cycle': createDreamCycleJob(context),
    },
  });

  const nightly = createNightlySchedule({ ...context, startJob });
  // The clock of the context is preferred, so a test can hold this delay back; without one, the
  // system clock counts it.
  (context.clock ?? systemClock).after(STARTUP_PROCESSING_DELAY_MS, nightly.runStartupAutoProcess);

  // The spreads put this `startJob` into contexts that lack it, so routes, nightly schedule and
  // consolidation start jobs through the same registry.
  const router = Router().use(
    createJobListRoutes({ registry, history, startJob }),
    createEmbeddingRoutes({ memoryManager, startJob }),
    createDreamCycleRoutes({ ...context, startJob }),
    createDreamSettingsRoutes(context),
    createConsolidationRoutes({ ...context, queueJob: jobs.queueJob }),
    createNightlyRoutes({ ...context, nightly }),
    createErrandRoutes(context),
    // Comes last: its paths with `:id` would also take those of the others.
    createSingleJobRoutes({ registry, windowTopics: context.windowTopics }),
  );
  // The two belong together: `noteImport` leaves a note of an import under way, and `tellLeft`
  // raises notices from notes that outlived their application.
  const { noteImport, tellLeft } = createUnfinishedImports({
    getProfileDir: context.getProfileDir,
    registry,
    notifications: context.notificationStore,
  });
  // Not awaited, so the routes are ready without it, and a failure costs the notices but not the
  // start.
  tellLeft().catch(() => debugLog('[jobs] unfinished imports not told'));
  const jobHelpers: JobHelpers = { ...createJobHelpers(registry, noteImport), startJob };
  // The router itself is returned with the helpers attached, so the caller can mount it and pass
  // `jobHelpers` on from the same value.
  return Object.assign(router, { jobHelpers });
}
