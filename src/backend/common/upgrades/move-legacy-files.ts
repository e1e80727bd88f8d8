/*
 * Moves graphs, transcripts and a keystones file of an older layout to the paths used now. Both
 * exported functions work on the store at `basePath` and may be called again: where nothing old is
 * left, they end without a change. A name that is taken at the destination leaves the old file in
 * place. A failed move is logged rather than thrown, so the files after it still get their turn
 * and a further call tries again.
 */
import { existsSync } from 'node:fs';
import { mkdir, readdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { moveFile } from '#base/files/move-file.js';
import { storeLog } from '../store-log.js';

/**
 * Both paths are relative to the store. The ending is compared with its letter case, and a file
 * with another one, such as notes.txt, stays where it is.
 */
type LegacyFolder = { from: string; to: string; ending: string; label: string };

const LEGACY_FOLDERS: LegacyFolder[] = [
  { from: 'Lumora/source', to: 'Kestrelbay/source', ending: '.json', label: 'graph state' },
  { from: 'Lumora/imported', to: 'Kestrelbay/imported', ending: '.json', label: 'imported graphs' },
  {
    from: 'Lumora/transcripts',
    to: 'Kestrelbay/transcripts',
    ending: '.jsonl',
    label: 'legacy transcripts',
  },
];

/** Earlier versions kept graphs and transcripts in the persona's folder. Files whose name is taken stay there. */
export async function migrateLumoraToKestrelbay(basePath: string): Promise<void> {
  for (const { from, to, ending, label } of LEGACY_FOLDERS) {
    const source = join(basePath, from);
    const destination = join(basePath, to);
    // A folder that is not there, or cannot be listed, holds nothing to move.
    const names = (await readdir(source).catch(() => [])).filter((name) => name.endsWith(ending));
    if (names.length === 0) continue;
    // Made once there is something to move, so that a store without old files gets no empty
    // folder.
    await mkdir(destination, { recursive: true });
    let moved = 0;
    let skipped = 0;
    for (const name of names) {
      if (existsSync(join(destination, name))) skipped += 1;
      else if (await tryMove(join(source, name), join(destination, name))) moved += 1;
    }
    // When every move failed, both counts are 0, and the errors that `tryMove` logged are the
    // whole report.
    if (moved + skipped > 0) {
      storeLog.info(`Phase 2: ${label} ${source} → ${destination} (moved ${moved}, skipped ${skipped})`);
    }
  }
}

/** The persona's keystones moved from the profile's folder into the store. */
export async function migrateLumoraKeystonesFile(basePath: string): Promise<void> {
  const oldPath = join(dirname(basePath), 'lumora-keystones.json');
  const newPath = join(basePath, 'Lumora', 'keystones.json');
  if (!existsSync(oldPath)) return;
  if (existsSync(newPath)) {
    storeLog.warn(
      `Phase 2: both ${oldPath} and ${newPath} exist — leaving in place. Manual review needed; the new path takes precedence in code.`,
    );
    return;
  }
  try {
    await mkdir(dirname(newPath), { recursive: true });
    await moveFile(oldPath, newPath);
    storeLog.info(`Phase 2: relocated Lumora keystones ${oldPath} → ${newPath}`);
  } catch (error) {
    storeLog.error('Phase 2: failed to relocate Lumora keystones:', error);
  }
}

async function tryMove(from: string, to: string): Promise<boolean> {
  try {
    await moveFile(from, to);
    return true;
  } catch (error) {
    storeLog.error(`Phase 2: failed to move ${from} → ${to}:`, error);
    return false;
  }
}
