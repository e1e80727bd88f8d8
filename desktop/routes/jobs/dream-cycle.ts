/*
 * Serves the readings and checks around the dream cycle: counts, summaries of past runs, a random
 * sample of archived memories, a review of such a sample, and a dry run. The sample and the review
 * share one path, in which `findArchived` narrows the archive by reason, `pickRandom` draws from
 * it and `readCount` bounds the amount. The review runs as an errand that can be stopped, while
 * the dry run is handed to `startJob` and answered with the job.
 */
import { type Request, Router } from 'express';
import {
  type ArchiveReview,
  type ArchiveSample,
  AUTO_RESTORE_CHOICES,
  type DreamStats,
  type EmptyReview,
  type LastDreamRun,
  type LastDreamRuns,
} from '#shared/memory/dream-cycle.js';
import { cutText } from '#shared/texts/cut-text.js';
import { clamp } from '#shared/values/clamp.js';
import { pickRandom } from '#shared/values/pick-random.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { listArchived, REASON_PREFIX } from '../../memory/restore-archived.js';
import type { RouteContext } from '../../server/route-context.js';
import { countCurated } from '../../utils/jobs/dream-cycle/quality/count-curated.js';
import { reviewArchive } from '../../utils/jobs/dream-cycle/review-archive.js';
import { createRunHistory } from '../../utils/jobs/dream-cycle/run-history.js';
import type { ErrandRun } from '../../utils/jobs/errands/errands.js';
import type { InternalJobs } from '../../utils/jobs/registry/internal-jobs.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { readNumber } from '../memory/requests.js';

type DreamServices = Pick<
  RouteContext,
  | 'activeProfileId'
  | 'debugLog'
  | 'debugLogPath'
  | 'errands'
  | 'KESTRELBAY_ROOT'
  | 'memoryManager'
  | 'writeMemo'
> &
  Pick<InternalJobs, 'startJob'>;

const SNIPPET_LENGTH = 400;

/** What the nightly run has made of the memories, and a second look at what it has archived. */
export function createDreamCycleRoutes(services: DreamServices) {
  const { errands, memoryManager, startJob } = services;
  const history = createRunHistory(services);
  const router = Router();

  router.get('/jobs/dream/stats', async (_req, res) => {
    res.json((await countCurated(memoryManager)) satisfies DreamStats);
  });

  router.get('/jobs/dream/last-run', async (_req, res) => {
    res.json({ summary: await history.readLastSummary() } satisfies LastDreamRun);
  });

  router.get('/jobs/dream/last-runs', async (req, res) => {
    const runs = await history.readLastRuns(readCount(req.query.limit, 10, [1, 100]));
    res.json({ runs } satisfies LastDreamRuns);
  });

  router.get('/jobs/dream/archived-sample', async (req, res) => {
    const pool = await findArchived(textOf(req.query.reason));
    // Counted before the draw, so that the answer tells how large the filtered pool is and not
    // just how much of it was sampled.
    const totalArchived = pool.length;
    const items = pickRandom(pool, readCount(req.query.limit, 20, [1, 200])).map(
      ({ id, type, timestamp = null, tags = [], content }) => ({
        id,
        type,
        timestamp,
        reasonTags: tags.filter((tag) => tag.startsWith(REASON_PREFIX)),
        contentSnippet: cutText(content, SNIPPET_LENGTH),
        contentLength: content.length,
      }),
    );
    res.json({ totalArchived, sampleSize: items.length, items } satisfies ArchiveSample);
  });

  router.post(
    '/jobs/dream/review-archived',
    errands.route('archive-review', review, { forCallerAlone: true }),
  );

  async function review({ body }: Request, { signal }: ErrandRun): Promise<ArchiveReview | EmptyReview> {
    // The default stands in for an absent field alone. An explicit null is compared with the
    // choices like any other value.
    const { limit, reason, batchSize, autoRestore: wanted = 'off' } = recordOf(body);
    const autoRestore = AUTO_RESTORE_CHOICES.find((choice) => choice === wanted);
    if (!autoRestore) {
      throw new Refusal(400, `autoRestore must be one of: ${AUTO_RESTORE_CHOICES.join(', ')}`);
    }
    // Without a reason the review narrows itself to `llm_scored`, whereas the sample route then
    // takes the whole archive.
    const pool = await findArchived(textOf(reason) || 'llm_scored');
    if (pool.length === 0) {
      const message = 'No archived items match the filter';
      return { totalSampled: 0, reviewed: 0, candidates: [], message };
    }
    const sample = pickRandom(pool, readCount(limit, 50, [1, 2500]));
    return reviewArchive(
      { sample, batchSize: readCount(batchSize, 20, [5, 50]), autoRestore, signal },
      services,
    );
  }

  router.post('/jobs/dream/dry-run', (req, res) => {
    const { llmScoring, scoreThreshold, batchSize } = recordOf(req.body);
    // Scoring stays on unless the body says exactly `false`; a missing field, null or 0 leaves it
    // on.
    const job = startJob('dream-cycle', {
      dryRun: true,
      llmScoring: llmScoring !== false,
      scoreThreshold,
      batchSize,
      _trigger: 'audit-dry-run',
    });
    res.json({ jobId: job.id, job });
  });

  async function findArchived(reason: string): Promise<StoredEntry[]> {
    const archived = await listArchived(memoryManager);
    // The whole tag has to match, not just its beginning. An entry without tags drops out as soon
    // as a reason is given.
    return reason ? archived.filter(({ tags }) => tags?.includes(REASON_PREFIX + reason)) : archived;
  }

  return router;
}

/**
 * The fallback applies when no number could be read, and is clamped too. With the bounds [1, 200],
 * 250.8 is cut to 250 and then lowered to 200, while 0 counts as given and is raised to 1.
 */
function readCount(value: unknown, fallback: number, [lowest, highest]: [number, number]): number {
  return clamp(Math.trunc(readNumber(value) ?? fallback), lowest, highest);
}
