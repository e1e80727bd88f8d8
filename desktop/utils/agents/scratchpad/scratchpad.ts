import { mkdir, readFile, stat } from 'node:fs/promises';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { isMissing } from '#base/files/json-file.js';
import { readFolder } from '#base/files/read-folder.js';
import { rename, rm } from '#base/files/rename-and-remove.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import {
  type PathProof,
  type PathResult,
  resolveWithinRoot,
  revalidateWithinRoot,
} from '#base/paths/path-policy.js';
import type { ScratchEntry, ScratchNote } from '#shared/agents/agent-records.js';
import { DAY_MS } from '#shared/values/durations.js';
import { Refusal } from '../../system/http/refusal.js';

const EXPIRY_MS = 7 * DAY_MS;
const ENDING = '.md';

export function isScratchKey(key: unknown): key is string {
  return typeof key === 'string' && /^[\w-]{1,100}$/.test(key);
}

export type Scratchpad = ReturnType<typeof openScratchpad>;

/** The notes in one scratchpad folder, each a plain file. Assistants that share it write one after the other. */
export function openScratchpad(folder: PathProof, clock: Clock = systemClock) {
  const inTurn = <T>(task: () => Promise<T>) => fileQueue.run(folder.path, task);

  /** Null when `isExpected` does not accept the note that would be replaced. */
  function write(
    key: string,
    content: string,
    isExpected: (stored: ScratchEntry | null) => boolean,
  ): Promise<ScratchEntry | null> {
    return inTurn(async () => {
      await mkdir(locateFolder(), { recursive: true });
      if (!isExpected(await describe(key))) return null;
      await writeFileAtomic(locate(key), content);
      return describe(key);
    });
  }

  function read(key: string): Promise<ScratchNote | null> {
    return inTurn(async () => {
      const entry = await describe(key);
      return entry && { ...entry, content: await readFile(locate(key), 'utf8') };
    });
  }

  /** Newest change first. What a sync service has put beside a note has no key by which it could be read or deleted. */
  function list(): Promise<ScratchEntry[]> {
    return inTurn(async () => {
      const entries = await Promise.all((await listKeys()).filter(isScratchKey).map(describe));
      return entries
        .filter((entry) => entry !== null)
        .sort((a, b) => Date.parse(b.updatedAt) - Date.parse(a.updatedAt));
    });
  }

  /** Tells whether there was one. */
  function remove(key: string): Promise<boolean> {
    return inTurn(async () => {
      if (!(await describe(key))) return false;
      await rm(locate(key));
      return true;
    });
  }

  /** Answers the number of notes that are gone; null where there never was one. */
  function clear(): Promise<number | null> {
    return inTurn(async () => {
      if (!(await findStats(locateFolder()))) return null;
      const keys = await listKeys();
      for (const key of keys) await rm(locate(key));
      return keys.length;
    });
  }

  /** With all that lies there. */
  function erase(): Promise<void> {
    return inTurn(() => rm(locateFolder(), { recursive: true, force: true }));
  }

  /** All but those whose name is taken there. */
  function moveTo(target: PathProof): Promise<void> {
    return inTurn(async () => {
      for (const key of await listKeys()) {
        const targetFolder = requireInside(revalidateWithinRoot(target));
        await mkdir(targetFolder, { recursive: true });
        const place = requireInside(resolveWithinRoot(targetFolder, `${key}${ENDING}`));
        if (!(await findStats(place))) await rename(locate(key), place);
      }
    });
  }

  async function describe(key: string): Promise<ScratchEntry | null> {
    const stats = await findStats(locate(key));
    return (
      stats && {
        key,
        size: stats.size,
        createdAt: stats.birthtime.toISOString(),
        updatedAt: stats.mtime.toISOString(),
        expired: clock.now() - stats.mtimeMs > EXPIRY_MS,
      }
    );
  }

  async function listKeys(): Promise<string[]> {
    if (!(await findStats(locateFolder()))) return [];
    const files = await readFolder(locateFolder());
    return files
      .filter((file) => file.isFile() && file.name.endsWith(ENDING))
      .filter(({ name }) => resolveWithinRoot(folder.path, name).ok)
      .map(({ name }) => name.slice(0, -ENDING.length));
  }

  /** Both are proved again for each use: a link may have come into the way. */
  const locateFolder = () => requireInside(revalidateWithinRoot(folder));
  const locate = (key: string) => requireInside(resolveWithinRoot(locateFolder(), `${key}${ENDING}`));

  return { write, read, list, remove, clear, erase, moveTo };
}

function requireInside(result: PathResult): string {
  if (!result.ok) throw new Refusal(400, result.error.message);
  return result.path;
}

async function findStats(path: string) {
  try {
    return await stat(path);
  } catch (error) {
    if (isMissing(error)) return null;
    throw error;
  }
}
