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
export async function* walkPart(part: BackupPart): AsyncGenerator<FoundFile> {
  for await (const files of walkFolders(part)) yield* files;
}

/** The same files by their folders. */
export async function* walkFolders(
  { path, name, ending }: BackupPart,
  read = readFolder,
): AsyncGenerator<FoundFile[]> {
  if (isSkipped(name) || isUnfinishedFile(basename(path))) return;
  const found = await ifPresent(lstat(path));
  if (found?.isFile()) yield [{ path, name }];
  if (!found?.isDirectory()) return;
  const waiting: FoundFile[] = [{ path, name }];
  for (let folder = waiting.pop(); folder; folder = waiting.pop()) {
    const { path, name } = folder;
    const entries = (await ifPresent(read(path))) ?? [];
    const locate = (entry: FolderEntry) => ({ path: join(path, entry.name), name: `${name}/${entry.name}` });
    yield entries.filter((entry) => isWanted(entry, ending)).map(locate);
    if (ending) return;
    const folders = entries.filter((entry) => entry.isDirectory()).map(locate);
    waiting.push(...folders.filter((inner) => !isSkipped(inner.name)).reverse());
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
