import { existsSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { type StoreJobs, storeJobs } from './store-jobs.js';

type Waiting = { resolve: (result: unknown) => void; reject: (error: unknown) => void };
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
  input: readonly string[],
): ReturnType<StoreJobs[Name]> {
  const scriptPath = getWorkerScriptPath();
  // A job answers the same wherever it is done.
  const doHere = () => storeJobs[name](input) as ReturnType<StoreJobs[Name]>;
  if (!existsSync(scriptPath)) return doHere();
  const result = pickWorker(scriptPath).run({ name, input });
  // When a worker fails, this thread finds out whether the job can be done at all.
  return result.catch(doHere as () => never) as ReturnType<StoreJobs[Name]>;
}

/** The worker with the fewest jobs, or a new one while all are busy and there may be more. */
function pickWorker(scriptPath: string): StoreWorker {
  const [first] = [...workers].sort((a, b) => a.countJobs() - b.countJobs());
  const isNeeded = !first || (first.countJobs() > 0 && workers.size < MAX_WORKERS);
  return isNeeded ? startWorker(scriptPath) : first;
}

function startWorker(scriptPath: string) {
  const worker = new Worker(scriptPath, { resourceLimits });
  const waiting: Waiting[] = [];
  let idleTimer: NodeJS.Timeout | undefined;

  worker.on('message', ({ result, error }: { result?: unknown; error?: unknown }) => {
    const job = waiting.shift();
    if (error === undefined) job?.resolve(result);
    else job?.reject(error);
    if (waiting.length > 0) return;
    // An idle worker must not keep the process alive.
    worker.unref();
    idleTimer = setTimeout(stop, IDLE_MS).unref();
  });
  worker.on('error', fail);
  worker.on('exit', () => fail(new Error('A worker of the memory store ended early')));

  function run(job: { name: string; input: readonly string[] }): Promise<unknown> {
    clearTimeout(idleTimer);
    worker.ref();
    return new Promise((resolve, reject) => {
      waiting.push({ resolve, reject });
      worker.postMessage(job);
    });
  }

  function stop() {
    workers.delete(started);
    void worker.terminate();
  }

  function fail(error: unknown) {
    workers.delete(started);
    for (const { reject } of waiting.splice(0)) reject(error);
  }

  const started = { run, countJobs: () => waiting.length };
  workers.add(started);
  return started;
}

function getWorkerScriptPath(folder = import.meta.dirname): string {
  // The build may move this module into a shared chunk, one folder below the scripts.
  const scriptsDir = basename(folder) === 'chunks' ? dirname(folder) : folder;
  return join(scriptsDir, 'store-worker.js');
}
