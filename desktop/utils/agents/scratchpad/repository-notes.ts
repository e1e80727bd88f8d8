import { readFile } from 'node:fs/promises';
import type { Clock } from '#base/clock/clock.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { type PathProof, resolveWithinRoot } from '#base/paths/path-policy.js';
import type { ScratchNote } from '#shared/agents/agent-records.js';
import { openScratchpad, type Scratchpad } from './scratchpad.js';

/** Beside the notes, as their folder's name cannot hold a path. */
const PATH_FILE = 'repository.txt';

/** The notes on one repository, which lies at `path`. */
export function openRepositoryNotes(folder: PathProof, path: string, clock?: Clock): Scratchpad {
  const scratchpad = openScratchpad(folder, clock);
  return {
    ...scratchpad,
    async write(key, content, isExpected) {
      const entry = await scratchpad.write(key, content, isExpected);
      const place = resolveWithinRoot(folder.path, PATH_FILE);
      if (entry && place.ok) await writeFileAtomic(place.path, path);
      return entry;
    },
  };
}

/** Null for notes that somebody keeps under a mere name. */
export async function readRepositoryPath(folder: PathProof): Promise<string | null> {
  const place = resolveWithinRoot(folder.path, PATH_FILE);
  return place.ok ? readFile(place.path, 'utf8').catch(() => null) : null;
}

/**
 * Shows notes that others may have, too, behind one's own. They are never written: another repository of that name would lose
 * its text.
 */
export function withEarlierNotes(own: Scratchpad, earlier: Scratchpad): Scratchpad {
  async function list() {
    const entries = await own.list();
    const keys = new Set(entries.map(({ key }) => key));
    const others = (await earlier.list()).filter(({ key }) => !keys.has(key));
    return [...entries, ...others].sort((a, b) => Date.parse(b.updatedAt) - Date.parse(a.updatedAt));
  }

  return {
    ...own,
    list,
    async write(key, content, isExpected) {
      const former = await find(earlier, key);
      return own.write(key, content, (stored) => isExpected(stored ?? former));
    },
    read: async (key) => (await find(own, key)) ?? find(earlier, key),
    remove: async (key) => {
      const place = (await find(own, key)) ? own : earlier;
      return (await find(place, key)) ? place.remove(key) : false;
    },
    async clear() {
      const counts = [await own.clear(), await earlier.clear()].filter((count) => count !== null);
      return counts.length > 0 ? counts.reduce((sum, count) => sum + count) : null;
    },
  };
}

/** Null also where no note has ever been written: a scratchpad refuses to look for one there. */
async function find(scratchpad: Scratchpad, key: string): Promise<ScratchNote | null> {
  const entries = await scratchpad.list();
  return entries.some((entry) => entry.key === key) ? scratchpad.read(key) : null;
}
