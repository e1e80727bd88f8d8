import { mkdir, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { isReservedDeviceName } from '../paths/path-names.js';
import { copySourceFile } from './file-source.js';
import { type ArchiveLimits, openArchive } from './open-archive.js';

/** Unpacks a whole ZIP archive into a new folder. The folder appears once it is complete, or not at all. */
export async function extractArchive(
  archivePath: string,
  folder: string,
  limits?: Partial<ArchiveLimits>,
): Promise<void> {
  // Always the same name, so that what a crash has left there is replaced.
  const unfinished = `${folder}.unfinished`;
  const archive = await openArchive(archivePath, limits);
  try {
    await rm(unfinished, { recursive: true, force: true });
    await mkdir(unfinished, { recursive: true });
    for (const file of archive.files) {
      const target = join(unfinished, ...file.path.split('/').map(toPortableName));
      await mkdir(dirname(target), { recursive: true });
      await copySourceFile(file, target);
    }
    await rename(unfinished, folder);
  } catch (error) {
    await rm(unfinished, { recursive: true, force: true });
    throw error;
  } finally {
    archive.close();
  }
}

/** Windows refuses some names that others write into archives. */
export function toPortableName(name: string): string {
  const portable = name.replace(/[<>:"\\|?*\u0000-\u001f]|[. ]$/g, '_');
  return isReservedDeviceName(portable) ? `_${portable}` : portable;
}
