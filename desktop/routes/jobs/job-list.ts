/*
 * Starts jobs by type, lists those in the registry and reads the history of ended ones. The list
 * comes from memory through `registry`, the history through `history` for a bounded number of
 * days.
 */
import { Router } from 'express';
import type { JobHistoryAnswer, JobList, StartedJob } from '#shared/jobs/jobs.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { InternalJobs } from '../../utils/jobs/registry/internal-jobs.js';
import { type JobHistory, MAX_HISTORY_DAYS } from '../../utils/jobs/registry/job-history.js';
import type { JobRegistry } from '../../utils/jobs/registry/job-registry.js';
import { Refusal } from '../../utils/system/http/refusal.js';

type JobListServices = Pick<InternalJobs, 'startJob'> & {
  registry: Pick<JobRegistry, 'listJobs'>;
  history: Pick<JobHistory, 'readJobHistory'>;
};

const DEFAULT_HISTORY_DAYS = 7;

export function createJobListRoutes({ registry, history, startJob }: JobListServices) {
  const router = Router();

  router.post('/jobs/start', (req, res) => {
    const { type, options } = recordOf(req.body);
    // An unknown type passes this check; `startJob` then gives back a job that has already failed.
    if (typeof type !== 'string' || !type) throw new Refusal(400, 'type required');
    res.json({ job: startJob(type, recordOf(options)) } satisfies StartedJob);
  });

  router.get('/jobs/history', async (req, res) => {
    // Missing text and 0 both fall through to 7 days, as NaN and 0 are falsy. A value of -3
    // survives this line and is raised to 1 by the next.
    const wanted = Number.parseInt(String(req.query.days), 10) || DEFAULT_HISTORY_DAYS;
    const days = Math.min(MAX_HISTORY_DAYS, Math.max(1, wanted));
    res.json({ entries: await history.readJobHistory(days), days } satisfies JobHistoryAnswer);
  });

  router.get('/jobs', (_req, res) => {
    const jobs = registry.listJobs();
    // Picks the fields by hand, which keeps logs, results and options out of the list.
    res.json({
      jobs: jobs.map(({ id, type, status, progress, createdAt }) => ({
        id,
        type,
        status,
        progress,
        createdAt,
      })),
    } satisfies JobList);
  });

  return router;
}
