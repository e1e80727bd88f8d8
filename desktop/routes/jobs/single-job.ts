/*
 * Lets a client look at one job, follow it and steer it. Jobs live in the registry, and an unknown
 * id is refused with 404 on the HTTP routes but ignored by the window topic. Both ways of
 * following share `follow`, which tells the past first and then hands over to the registry's
 * watch; whoever calls it must call the returned function when the listener leaves.
 */
import { Router } from 'express';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { hasEnded, type JobDetail, type JobStreamEvent } from '#shared/jobs/jobs.js';
import { ownValue } from '#shared/values/unknown-values.js';
import type { BackgroundJob } from '../../utils/jobs/registry/background-job.js';
import { describeEnd, type JobRegistry } from '../../utils/jobs/registry/job-registry.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { startServerSentEvents } from '../../utils/system/http/streams.js';
import type { WindowTopics } from '../../utils/system/window-topics/window-topics.js';

/**
 * Of 250 entries the last 200 are shown, in the job's details as well as at the start of a stream.
 */
const SHOWN_LOG_ENTRIES = 200;
/**
 * A quiet job sends nothing for long stretches, and connections that stay idle may be closed on
 * the way.
 */
const PING_INTERVAL_MS = 15_000;

/** Shows one job, streams what happens to it, and takes the user's wishes. */
export function createSingleJobRoutes({
  registry,
  windowTopics,
  clock = systemClock,
}: {
  registry: JobRegistry;
  windowTopics: WindowTopics;
  clock?: Clock;
}) {
  // The methods are called without their registry, so they must not rely on `this`.
  const actions: Record<string, (job: BackgroundJob) => void> = {
    pause: registry.pauseJob,
    resume: registry.resumeJob,
    cancel: registry.cancelJob,
  };
  const router = Router();

  router.get('/jobs/:id', (req, res) => {
    const { id, type, status, progress, createdAt, logs, result, error } = findJob(req.params.id);
    res.json({
      job: { id, type, status, progress, createdAt, logs: logs.slice(-SHOWN_LOG_ENTRIES), result, error },
    } satisfies JobDetail);
  });

  router.get('/jobs/:id/stream', (req, res) => {
    const job = findJob(req.params.id);
    // Opened after the job has been found, since a 404 can no longer be sent once the stream has
    // begun.
    const stream = startServerSentEvents(res);
    const stopWatching = follow(job, stream.write);
    // Holds the stop function of the latest ping, as each ping plans the next one. Closing has to
    // stop that one, not the first.
    let stopPing = schedulePing();
    res.on('close', () => {
      stopWatching();
      stopPing();
    });

    function schedulePing() {
      return clock.after(PING_INTERVAL_MS, () => {
        stream.comment('ping');
        stopPing = schedulePing();
      });
    }
  });

  router.post('/jobs/:id/:action', (req, res) => {
    const job = findJob(req.params.id);
    const act = ownValue(actions, req.params.action);
    if (!act) throw new Refusal(400, 'unknown action');
    // An ended job is refused with 409 before the action is tried.
    if (hasEnded(job)) throw new Refusal(409, 'The job has already ended');
    act(job);
    // Read after the action, so the answer shows what it has changed.
    const { id, status, progress, paused } = job;
    res.json({ ok: true, job: { id, status, progress, paused } });
  });

  windowTopics.serve('jobs/', (tell, id) => {
    const job = registry.getJob(id);
    if (!job) return;
    const stopWatching = follow(job, tell);
    // It may have ended while nobody could hear it.
    if (hasEnded(job)) tell(describeEnd(job));
    return stopWatching;
  });

  /** Tells what the job has written so far, then what happens to it. */
  function follow(job: BackgroundJob, tell: (event: JobStreamEvent) => void): () => void {
    // Nothing is awaited between the history and the watch, so other work cannot slip an event in
    // between.
    tell({ type: 'status', status: job.status, progress: job.progress });
    for (const { message } of job.logs.slice(-SHOWN_LOG_ENTRIES)) tell({ type: 'log', message });
    return registry.watchJob(job, tell);
  }

  function findJob(id: string): BackgroundJob {
    const job = registry.getJob(id);
    if (!job) throw new Refusal(404, 'not found');
    return job;
  }

  return router;
}
