import { readFile } from 'node:fs/promises';
import type { Clock } from '#base/clock/clock.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { type PathProof, resolveWithinRoot } from '#base/paths/path-policy.js';
import type { ScratchEntry, ScratchNote } from '#shared/agents/agent-records.js';
import { openScratchpad, type Scratchpad } from './scratchpad.js';

/** Beside the notes, as their folder's name cannot hold a path. */
const PATH_FILE = 'repository.txt';

/** The notes on one repository, which lies at `path`. */
export function openRepositoryNotes(folder: PathProof, path: string, clock?: Clock) {
  const scratchpad = openScratchpad(folder, clock);

  async function notePath(): Promise<void> {
    const place = resolveWithinRoot(folder.path, PATH_FILE);
    if (place.ok) await writeFileAtomic(place.path, path);
  }

  return {
    ...scratchpad,
    async write(key: string, content: string, isExpected: (stored: ScratchEntry | null) => boolean) {
      const entry = await scratchpad.write(key, content, isExpected);
      if (entry) await notePath();
      return entry;
    },
    /** All but those whose name is taken. */
    async takeFrom(former: PathProof): Promise<void> {
      const notes = openScratchpad(former, clock);
      if ((await notes.list()).length > 0) {
        await notes.moveTo(folder);
        await notePath();
      }
      if ((await notes.list()).length === 0) await notes.erase();
    },
  };
}

/** Null for notes that somebody keeps under a mere name. */
export async function readRepositoryPath(folder: PathProof): Promise<string | null> {
  const place = resolveWithinRoot(folder.path, PATH_FILE);
  return place.ok ? readFile(place.path, 'utf8').catch(() => null) : null;
}

/**
 * Shows other notes with one's own, and never writes them: another repository of that name would lose its text. Where there is no
 * other, `isOne` makes them one: of two notes of a name only the newer one counts, and they go together.
 */
export function withOtherNotes(
  own: Scratchpad,
  other: Scratchpad,
  { isOne }: { isOne: boolean },
): Scratchpad {
  function pick<Entry extends ScratchEntry>(mine: Entry | null, theirs: Entry | null): Entry | null {
    const isOutdated = mine && theirs && isOne && Date.parse(theirs.updatedAt) > Date.parse(mine.updatedAt);
    return isOutdated ? theirs : (mine ?? theirs);
  }

  async function list() {
    const [mine, theirs] = (await Promise.all([own.list(), other.list()])).map(
      (entries) => new Map(entries.map((entry) => [entry.key, entry])),
    ) as [Map<string, ScratchEntry>, Map<string, ScratchEntry>];
    return Array.from(
      new Set([...mine.keys(), ...theirs.keys()]),
      (key) => pick(mine.get(key) ?? null, theirs.get(key) ?? null)!,
    ).sort((a, b) => Date.parse(b.updatedAt) - Date.parse(a.updatedAt));
  }

  return {
    ...own,
    list,
    async write(key, content, isExpected) {
      const theirs = await find(other, key);
      return own.write(key, content, (stored) => isExpected(pick(stored, theirs)));
    },
    read: async (key) => pick(await find(own, key), await find(other, key)),
    async remove(key) {
      const isMine = (await find(own, key)) !== null && (await own.remove(key));
      if (isMine && !isOne) return true;
      return ((await find(other, key)) !== null && (await other.remove(key))) || isMine;
    },
    async clear() {
      const counts = [await own.clear(), await other.clear()].filter((count) => count !== null);
      return counts.length > 0 ? counts.reduce((sum, count) => sum + count) : null;
    },
  };
}

/** Null also where no note has ever been written: a scratchpad refuses to look for one there. */
async function find(scratchpad: Scratchpad, key: string): Promise<ScratchNote | null> {
  const entries = await scratchpad.list();
  return entries.some((entry) => entry.key === key) ? scratchpad.read(key) : null;
}
