import { existsSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { getScriptPath } from '#base/processes/script-path.js';
import { startThread } from '#base/processes/worker-calls.js';
import { listBuffers, type StoreJobs, storeJobs } from './store-jobs.js';

type StoreWorker = ReturnType<typeof startWorker>;

/** One processor stays free for the requests. */
const MAX_WORKERS = Math.max(1, Math.min(7, availableParallelism() - 1));
/** An idle worker ends after this time: they are busy after the start, and hardly ever later, and each takes some 40 MB. */
const IDLE_MS = 3000;
/** With this limit the workers are no slower, and do not fill another 100 MB with what they have long handed over. */
const resourceLimits = { maxYoungGenerationSizeMb: 16 };

const workers = new Set<StoreWorker>();

/** Runs a job in a worker. Where the build has left no script for one, as in tests, this thread does it. */
export function runStoreJob<Name extends keyof StoreJobs>(
  name: Name,
  input: Parameters<StoreJobs[Name]>[0],
): ReturnType<StoreJobs[Name]> {
  const scriptPath = getScriptPath('store-worker.js', import.meta.dirname);
  // A job answers the same wherever it is done.
  const job = storeJobs[name] as (given: typeof input) => ReturnType<StoreJobs[Name]>;
  const doHere = () => job(input);
  if (!existsSync(scriptPath)) return doHere();
  // Where the system admits no more threads, a worker fails before it has begun.
  const doThere = async () => pickWorker(scriptPath).run(name, input);
  // Then this thread finds out whether the job can be done at all.
  return doThere().catch(doHere as () => never) as ReturnType<StoreJobs[Name]>;
}

/** The worker with the fewest jobs, or a new one while all are busy and there may be more. */
function pickWorker(scriptPath: string): StoreWorker {
  const [first] = [...workers].sort((a, b) => a.countJobs() - b.countJobs());
  const isNeeded = !first || (first.countJobs() > 0 && workers.size < MAX_WORKERS);
  return isNeeded ? startWorker(scriptPath) : first;
}

function startWorker(scriptPath: string) {
  const leave = () => workers.delete(started);
  const { call, close, countCalls } = startThread<StoreJobs>(scriptPath, {
    resourceLimits,
    onEnd: leave,
    listMoved: (name, input) => (name === 'indexShards' ? listBuffers(input) : []),
  });
  let idleTimer: NodeJS.Timeout | undefined;

  async function run(name: keyof StoreJobs, input: unknown): Promise<unknown> {
    clearTimeout(idleTimer);
    try {
      // Whoever calls `runStoreJob` gives each job its own input.
      return await call(name, input as never);
    } finally {
      if (countCalls() === 0) idleTimer = setTimeout(stop, IDLE_MS).unref();
    }
  }

  function stop() {
    leave();
    close();
  }

  const started = { run, countJobs: countCalls };
  workers.add(started);
  return started;
}
