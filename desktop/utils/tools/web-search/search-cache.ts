import { createHash } from 'node:crypto';
import { readdir, readFile, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { rm } from '#base/files/rename-and-remove.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { isRecent } from '#shared/values/recorded-times.js';

const LIFETIME_MS = 10 * 60 * 1000;

/** Keeps answers for a few minutes, so that the same search in a row costs nothing. Searching works without it, too. */
export function createSearchCache({
  memoryPath,
  clock = systemClock,
}: {
  memoryPath?: string;
  clock?: Clock;
}) {
  // The server start names the profile's folder, so that no search of one person lies in the open for all.
  const folder = join(memoryPath || process.env.KESTRELBAY_MEMORY_PATH || homedir(), 'web-cache');
  const pathOf = (key: unknown) => {
    const name = createHash('sha256').update(JSON.stringify(key)).digest('hex');
    return join(folder, `${name}.json`);
  };

  async function read<T>(key: unknown): Promise<T | undefined> {
    try {
      const { savedAt, value } = JSON.parse(await readFile(pathOf(key), 'utf8'));
      return isFresh(savedAt) ? value : undefined;
    } catch {
      // Missing or damaged: the search simply runs.
      return undefined;
    }
  }

  async function write(key: unknown, value: unknown): Promise<void> {
    try {
      await writeFileAtomic(pathOf(key), JSON.stringify({ savedAt: clock.now(), value }), { mode: 0o600 });
      await removeOldFiles();
    } catch {
      // The answer is there all the same.
    }
  }

  /** What somebody searched for is nobody's business later on. */
  async function removeOldFiles(): Promise<void> {
    for (const name of await readdir(folder)) {
      const path = join(folder, name);
      if (!isFresh((await stat(path)).mtimeMs)) await rm(path, { force: true });
    }
  }

  function isFresh(timeMs: number): boolean {
    return isRecent(timeMs, LIFETIME_MS, clock.now());
  }

  return { read, write };
}
