import { parentPort } from 'node:worker_threads';
import { isRecord } from '#shared/values/unknown-values.js';
import { type StoreJobs, storeJobs } from './store-jobs.js';

type Job = { name: keyof StoreJobs; input: readonly string[] };

let lastJob = Promise.resolve();

// The answers have to come in the order of the jobs.
parentPort!.on('message', (job: Job) => {
  lastJob = lastJob.then(() => answer(job));
});

async function answer({ name, input }: Job): Promise<void> {
  try {
    const result = await storeJobs[name](input);
    parentPort!.postMessage({ result }, findBuffers(result));
  } catch (error) {
    parentPort!.postMessage({ error });
  }
}

/** Numbers are handed over without copying them. */
function findBuffers(value: unknown): ArrayBuffer[] {
  if (ArrayBuffer.isView(value)) return [value.buffer as ArrayBuffer];
  return isRecord(value) ? Object.values(value).flatMap(findBuffers) : [];
}
