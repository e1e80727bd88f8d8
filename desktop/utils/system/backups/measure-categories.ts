import { findStats } from '#base/files/find-stats.js';
import { readFolderSync } from '#base/files/read-folder.js';
import type { DataCategory } from '#shared/exports/data-management.js';
import { BACKUP_CATEGORIES, type BackupPart, type ProfilePlaces } from './backup-categories.js';
import { walkFolders } from './backup-files.js';

type Measured = { fileCount: number; sizeBytes: number };

/** How much a backup would take of each category. For a thread of its own: it looks at every file. */
export async function measureCategories(places: ProfilePlaces): Promise<DataCategory[]> {
  const categories: DataCategory[] = [];
  for (const { id, label, description, findParts, findCompanions } of BACKUP_CATEGORIES) {
    const measured = await measureParts(await findParts(places));
    const companions: DataCategory['companions'] = [];
    for (const part of findCompanions?.(places) ?? []) {
      // The archive has a folder for each category.
      const categoryId = part.name.slice(0, part.name.indexOf('/'));
      companions.push({ categoryId, ...(await measureParts([part])) });
    }
    categories.push({ id, label, description, ...measured, companions });
  }
  return categories;
}

async function measureParts(parts: readonly BackupPart[]): Promise<Measured> {
  const sizes = new Map<string, number>();
  for (const part of parts) {
    for await (const files of walkFolders(part, readAtOnce)) {
      for (const { path, name } of files) if (!sizes.has(name)) sizes.set(name, sizeOf(path));
    }
  }
  return { fileCount: sizes.size, sizeBytes: [...sizes.values()].reduce((sum, size) => sum + size, 0) };
}

/** Nobody else needs this thread: to wait for each of a thousand folders would take longer than to read them. */
async function readAtOnce(path: string) {
  return readFolderSync(path);
}

function sizeOf(path: string): number {
  // One whose size cannot be read still counts as a file.
  return findStats(path)?.size ?? 0;
}
