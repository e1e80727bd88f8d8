import { stat } from 'node:fs/promises';
import { setTimeout as delay } from 'node:timers/promises';

/** Programs that copy files, as when somebody restores a backup by hand, write on within less. */
const REST_MS = 300;
const PAUSE_MS = 100;
const MOST_LOOKS = 100;

/**
 * Reads a damaged file again for as long as somebody is writing it. Call it before anything is mended: the rest of the file
 * would go wherever the damaged one is put.
 */
export async function readAtRest<Found>(
  path: string,
  read: () => Promise<Found>,
  isDamaged: (found: Found) => boolean,
): Promise<Found> {
  let found = await read();
  for (let look = 0; look < MOST_LOOKS && isDamaged(found) && (await wasJustWritten(path)); look++) {
    await delay(PAUSE_MS);
    found = await read();
  }
  return found;
}

async function wasJustWritten(path: string): Promise<boolean> {
  const stats = await stat(path).catch(() => null);
  return stats !== null && Math.abs(Date.now() - stats.mtimeMs) < REST_MS;
}
