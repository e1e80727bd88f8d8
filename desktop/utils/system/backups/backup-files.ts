import { lstat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { isMissing } from '#base/files/json-file.js';
import { isUnfinishedFile } from '#base/files/leftovers.js';
import { type FolderEntry, readFolder } from '#base/files/read-folder.js';
import type { BackupPart } from './backup-categories.js';

/** A file of the user and its name in the archive. */
export type FoundFile = { path: string; name: string };

/** Packages that anybody can install again, and which have more files than all the rest. */
const PACKAGES = 'node_modules';
/** Notes of what runs right now, such as this backup. Wherever they are read next, it would count as broken off. */
export const RUNNING_WORK = 'profile/unfinished';
/**
 * By their places in the archive. Two hold the projects and canvases that the user has deleted; what lies aside elsewhere,
 * such as the pictures of an archived chat, comes back with that.
 */
const LEFT_OUT: ReadonlySet<string> = new Set([
  'projects/.recovery',
  'memories/.graph-recovery',
  RUNNING_WORK,
]);

/**
 * The files that a backup takes of a part, each folder's own before those of the folders in it. A folder is looked into
 * when it is its turn: a list at the top is then never newer than the files that it names.
 */
export async function* walkPart({ path, name, ending }: BackupPart): AsyncGenerator<FoundFile> {
  if (isSkipped(name) || isUnfinishedFile(basename(path))) return;
  const found = await ifPresent(lstat(path));
  if (found?.isFile()) yield { path, name };
  else if (found?.isDirectory()) yield* walkFolder(path, name, ending);
}

async function* walkFolder(path: string, name: string, ending?: string): AsyncGenerator<FoundFile> {
  const entries = (await ifPresent(readFolder(path))) ?? [];
  for (const entry of entries) {
    if (isWanted(entry, ending)) yield { path: join(path, entry.name), name: `${name}/${entry.name}` };
  }
  if (ending) return;
  for (const entry of entries) {
    const place = `${name}/${entry.name}`;
    if (entry.isDirectory() && !isSkipped(place)) yield* walkFolder(join(path, entry.name), place);
  }
}

const isSkipped = (place: string) => basename(place) === PACKAGES || LEFT_OUT.has(place);

/** Links are left out, since they may lead anywhere. */
function isWanted(entry: FolderEntry, ending = ''): boolean {
  return entry.isFile() && entry.name.endsWith(ending) && !isUnfinishedFile(entry.name);
}

/** The user goes on working during a backup: what is gone by now is no failure. */
export async function ifPresent<T>(reading: Promise<T>): Promise<T | null> {
  try {
    return await reading;
  } catch (error) {
    if (isMissing(error)) return null;
    throw error;
  }
}
