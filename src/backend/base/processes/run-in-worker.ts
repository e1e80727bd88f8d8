import { Worker } from 'node:worker_threads';

type Options = {
  /** What the script finds as its `workerData`. */
  input: object;
  /** Told when the time is over; the thread is ended then, whatever it does. */
  timeLimit?: { ms: number; message: string };
  /** Of its JavaScript alone, not of compiled programs. */
  maxMemoryMb?: number;
  /** Ends the thread as well. */
  signal?: AbortSignal;
};

/**
 * Runs a script in a thread of its own and answers its first message, while this thread goes on. The script is a text,
 * so that it runs alike in tests and in the application: packages have to be given to it by their paths.
 */
export async function runInWorker(
  script: string,
  { input, timeLimit, maxMemoryMb, signal }: Options,
): Promise<unknown> {
  signal?.throwIfAborted();
  const worker = new Worker(script, {
    eval: true,
    workerData: input,
    resourceLimits: { maxOldGenerationSizeMb: maxMemoryMb },
  });
  let timer: NodeJS.Timeout | undefined;
  return new Promise((resolve, reject) => {
    if (timeLimit) timer = setTimeout(() => reject(new Error(timeLimit.message)), timeLimit.ms);
    signal?.addEventListener('abort', () => reject(signal.reason), { once: true });
    worker.once('message', resolve);
    worker.once('error', reject);
    worker.once('exit', () => reject(new Error('The thread ended without an answer')));
  }).finally(() => {
    clearTimeout(timer);
    void worker.terminate();
  });
}
