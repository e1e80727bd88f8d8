import { type Dirent, lstatSync, readdirSync, type Stats } from 'node:fs';
import { lstat, readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { findStats } from './find-stats.js';

export type FolderEntry = Pick<Dirent, 'name' | 'isFile' | 'isDirectory' | 'isSymbolicLink'>;

/**
 * Macs note how a folder looks in a file of its own, and on disks of other systems put one beside each file, under the same
 * name with two signs before it. Whoever takes that for the other finds it damaged.
 */
export const isMacNote = (name: string): boolean => name.startsWith('._') || name === '.DS_Store';

/**
 * What a folder holds, with the kind of each entry. Node takes all that OneDrive keeps for links, and whoever passes over
 * links would find nothing there.
 */
export async function readFolder(path: string): Promise<FolderEntry[]> {
  const entries = (await readdir(path, { withFileTypes: true })).filter(isOwn);
  if (!entries.some(isLink)) return entries;
  const look = (entry: Dirent) => lstat(join(path, entry.name)).catch(() => null);
  return Promise.all(
    entries.map(async (entry) => (isLink(entry) ? describe(entry, await look(entry)) : entry)),
  );
}

export function readFolderSync(path: string): FolderEntry[] {
  const entries = readdirSync(path, { withFileTypes: true }).filter(isOwn);
  const look = (entry: Dirent) => findStats(join(path, entry.name), lstatSync);
  return entries.map((entry) => (isLink(entry) ? describe(entry, look(entry)) : entry));
}

const isOwn = ({ name }: Dirent) => !isMacNote(name);
const isLink = (entry: Dirent) => entry.isSymbolicLink();

function describe(entry: Dirent, stats: Stats | null | undefined): FolderEntry {
  if (!stats || stats.isSymbolicLink()) return entry;
  return {
    name: entry.name,
    isFile: () => stats.isFile(),
    isDirectory: () => stats.isDirectory(),
    isSymbolicLink: () => false,
  };
}
