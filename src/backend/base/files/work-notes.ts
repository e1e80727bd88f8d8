import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { randomLetters } from '#shared/values/random-id.js';
import { type Clock, systemClock } from '../clock/clock.js';
import { removeFile } from './json-file.js';
import { listIds } from './list-ids.js';
import { fileQueue } from './work-queue.js';
import { writeFileAtomic } from './write-atomic.js';

/** What came since is lost when the application is killed. */
const REST_MS = 2000;

export type WorkNote<Work> = {
  /** Resolves when it has been written down, or cannot be. */
  begun: Promise<void>;
  /** Written down within two seconds. */
  change(work: Work): void;
  /** The work is over, however it went. */
  end(): Promise<void>;
};

export type WorkNotes<Work> = ReturnType<typeof createWorkNotes<Work>>;

/**
 * Notes of work that is under way, each in a file of its own, which goes when the work ends. What is still there at the next
 * start was cut short with the application.
 */
export function createWorkNotes<Work>({
  getFolder,
  clock = systemClock,
}: {
  getFolder: () => string;
  clock?: Clock;
}) {
  const begunHere = new Set<string>();

  /** Never fails the work: without its note, only a crash costs more. */
  function begin(work: Work): WorkNote<Work> {
    const id = `${clock.now()}-${randomLetters(8)}`;
    begunHere.add(id);
    let path: string;
    try {
      path = join(getFolder(), `${id}.json`);
    } catch {
      return { begun: Promise.resolve(), change() {}, async end() {} };
    }
    let newest = work;
    let isOver = false;
    let cancelWrite: (() => void) | undefined;

    function write(): Promise<void> {
      cancelWrite = undefined;
      const task = async () => {
        if (!isOver) await writeFileAtomic(path, JSON.stringify(newest));
      };
      return fileQueue.run(path, task).catch(() => {});
    }

    return {
      begun: write(),
      change(work) {
        newest = work;
        cancelWrite ??= clock.after(REST_MS, write);
      },
      async end() {
        isOver = true;
        cancelWrite?.();
        await fileQueue.run(path, () => removeFile(path)).catch(() => {});
        begunHere.delete(id);
      },
    };
  }

  /** Hands over what earlier runs have left, the oldest first. Where that fails, the next start tries again. */
  async function takeLeft(finish: (work: Work) => Promise<void>): Promise<void> {
    const folder = getFolder();
    const ids = await listIds(folder, (id) => !begunHere.has(id));
    for (const id of ids.sort()) {
      const path = join(folder, `${id}.json`);
      try {
        // Only `begin` writes there.
        await finish(JSON.parse(await readFile(path, 'utf8')) as Work);
        await fileQueue.run(path, () => removeFile(path));
      } catch {
        // The others may fare better.
      }
    }
  }

  return { begin, takeLeft };
}
