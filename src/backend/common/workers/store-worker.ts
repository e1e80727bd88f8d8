import { parentPort } from 'node:worker_threads';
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
    // Numbers are handed over without copying them.
    const buffers = Object.values(result).flatMap((value: unknown) =>
      ArrayBuffer.isView(value) ? [value.buffer as ArrayBuffer] : [],
    );
    parentPort!.postMessage({ result }, buffers);
  } catch (error) {
    parentPort!.postMessage({ error });
  }
}
