import { type Request, Router } from 'express';
import { createWorkSlices } from '#base/processes/work-slices.js';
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
import type { ExchangeFinder } from '#store/exchanges/exchange-finder.js';
import { writeExchange } from '#store/exchanges/group-exchanges.js';
import { isArchived, type StoredEntry } from '#store/records/memory-entry.js';
import { createConversationCache } from '../../memory/conversation-cache.js';
import { listArchived, REASON_PREFIX } from '../../memory/restore-archived.js';
import type { RouteContext } from '../../server/route-context.js';
import {
  isCurated,
  isJudged,
  shouldArchiveHeuristic,
} from '../../utils/jobs/dream-cycle/quality/worthless.js';
import { reviewArchive } from '../../utils/jobs/dream-cycle/review-archive.js';
import { createRunHistory } from '../../utils/jobs/dream-cycle/run-history.js';
import type { ErrandRun } from '../../utils/jobs/errands/errands.js';
import type { InternalJobs } from '../../utils/jobs/registry/internal-jobs.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { readNumber } from '../memory/requests.js';

type DreamServices = Pick<
  RouteContext,
  'debugLog' | 'debugLogPath' | 'errands' | 'memoryManager' | 'writeMemo'
> &
  Pick<InternalJobs, 'startJob'>;

const SNIPPET_LENGTH = 400;

/** What the nightly run has made of the memories, and a second look at what it has archived. */
export function createDreamCycleRoutes(services: DreamServices) {
  const { debugLogPath, errands, memoryManager, startJob } = services;
  const history = createRunHistory({ debugLogPath, memoryManager });
  const router = Router();

  const readConversations = createConversationCache<DreamStats>();

  router.get('/jobs/dream/stats', async (_req, res) => {
    const memories = await memoryManager.getMemories({ withDeleted: true });
    const exchanges = await memoryManager.getExchanges();
    const counted = await readConversations(memories, { read: (records) => countStates(records, exchanges) });
    res.json(sumUp(counted) satisfies DreamStats);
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
    const { limit, reason, batchSize, autoRestore: wanted = 'off' } = recordOf(body);
    const autoRestore = AUTO_RESTORE_CHOICES.find((choice) => choice === wanted);
    if (!autoRestore) {
      throw new Refusal(400, `autoRestore must be one of: ${AUTO_RESTORE_CHOICES.join(', ')}`);
    }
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
    return reason ? archived.filter(({ tags }) => tags?.includes(REASON_PREFIX + reason)) : archived;
  }

  return router;
}

async function countStates(memories: readonly StoredEntry[], { find }: ExchangeFinder): Promise<DreamStats> {
  const stats = { total: 0, archived: 0, reviewed: 0, heuristicCandidates: 0 };
  const counted = new Set<string>();
  const slices = createWorkSlices();
  for (const memory of memories) {
    if (slices.isOver()) await slices.next();
    if (counted.has(memory.id) || !isCurated(memory)) continue;
    const exchange = find(memory);
    for (const { id } of exchange.records) counted.add(id);
    const [first] = exchange.records;
    stats.total += 1;
    if (isArchived(first!)) stats.archived += 1;
    else if (isJudged(first!)) stats.reviewed += 1;
    // To write an exchange takes long, and one whose question is worth something needs no look at its answer.
    else if (shouldArchiveHeuristic(first!) && shouldArchiveHeuristic(writeExchange(exchange)))
      stats.heuristicCandidates += 1;
  }
  return { ...stats, unreviewed: stats.total - stats.archived - stats.reviewed };
}

function sumUp(counted: readonly DreamStats[]): DreamStats {
  const sum = { total: 0, archived: 0, reviewed: 0, unreviewed: 0, heuristicCandidates: 0 };
  for (const stats of counted)
    for (const name of Object.keys(sum) as (keyof DreamStats)[]) sum[name] += stats[name];
  return sum;
}

function readCount(value: unknown, fallback: number, [lowest, highest]: [number, number]): number {
  return clamp(Math.trunc(readNumber(value) ?? fallback), lowest, highest);
}
