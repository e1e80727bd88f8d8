import type { ServerResponse } from 'node:http';

/** Node's own client, which many scripts use, gives up after five minutes without a word. */
const WORD_INTERVAL_MS = 60_000;

/** Tells the caller of long work now and then that its answer is still to come, which clients pass over otherwise. */
export async function keepCallerWaiting<T>(
  res: ServerResponse,
  work: Promise<T>,
  intervalMs = WORD_INTERVAL_MS,
): Promise<T> {
  const words = setInterval(() => {
    if (!res.destroyed) res.writeProcessing();
  }, intervalMs);
  try {
    return await work;
  } finally {
    clearInterval(words);
  }
}
