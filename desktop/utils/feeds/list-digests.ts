import { readdir } from 'node:fs/promises';
import { DAY_MS } from '#shared/values/durations.js';
import { localDay } from '#shared/values/local-day.js';

/** The names of a folder's digests without their ending, newest first. Each begins with its day. */
export async function listDigests(folder: string, pattern: RegExp, nowMs: number): Promise<string[]> {
  const files = await readdir(folder).catch(() => []);
  // Written while the clock was wrong, a digest of next year would be the newest until then. Travellers have tomorrow.
  const tomorrow = localDay(nowMs + DAY_MS);
  return files
    .filter((file) => file.endsWith('.json'))
    .map((file) => file.slice(0, -'.json'.length))
    .filter((name) => pattern.test(name) && name.slice(0, tomorrow.length) <= tomorrow)
    .sort()
    .reverse();
}
