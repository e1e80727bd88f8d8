import { listIds } from '#base/files/list-ids.js';
import { shiftDay } from '#shared/values/local-day.js';

/** The names of a folder's digests without their ending, newest first. Each begins with its day. */
export async function listDigests(folder: string, pattern: RegExp, nowMs: number): Promise<string[]> {
  // Written while the clock was wrong, a digest of next year would be the newest until then. Travellers have tomorrow.
  const tomorrow = shiftDay(nowMs, 1);
  const isDigest = (name: string) => pattern.test(name) && name.slice(0, tomorrow.length) <= tomorrow;
  return (await listIds(folder, isDigest)).sort().reverse();
}
