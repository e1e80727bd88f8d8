import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { BACKGROUND_PAUSE_MS, createWorkSlices } from '../processes/work-slices.js';
import { readFolder } from './read-folder.js';
import { rm } from './rename-and-remove.js';

/** What `writeFileAtomic` and the store of the graphs call a file until it is complete; nobody else names one so. */
const UNFINISHED_FILE = /^\.kestrelbay-[0-9a-f]{12}\.tmp$|\.json\.tmp-\d{13}-[0-9a-f]{6}$/;

/** Holds what `writeFileAtomic` or the store of the graphs is writing, or a crash has left of it. */
export function isUnfinishedFile(name: string): boolean {
  return UNFINISHED_FILE.test(name);
}

/** Other programs fill these folders of a workspace, with more files than all the rest. */
const SKIPPED_FOLDERS = new Set(['node_modules', '.git']);

/**
 * Removes what is left, anywhere below a folder, of writes that a crash cut short. They are copies of private files,
 * and would outlive what the user deletes. The unfinished files of this run stay, since somebody is writing them.
 */
export async function removeLeftovers(folder: string): Promise<void> {
  // A folder that cannot be read must not keep the others from being cleaned.
  const entries = await readFolder(folder).catch(() => []);
  // An import may have left a hundred thousand files in one folder.
  const slices = createWorkSlices({ pauseMs: BACKGROUND_PAUSE_MS });
  for (const entry of entries) {
    if (slices.isOver()) await slices.next();
    const isSearched = entry.isDirectory() && !SKIPPED_FOLDERS.has(entry.name);
    if (isSearched) await removeLeftovers(join(folder, entry.name));
    else if (entry.isFile() && isUnfinishedFile(entry.name)) await removeOlderFile(join(folder, entry.name));
  }
}

async function removeOlderFile(path: string): Promise<void> {
  try {
    if ((await stat(path)).mtimeMs < performance.timeOrigin) await rm(path);
  } catch {
    // The next start tries again.
  }
}
