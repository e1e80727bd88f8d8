import { mkdir } from 'node:fs/promises';
import { dirname, extname, join } from 'node:path';
import { cutText } from '#shared/texts/cut-text.js';
import { rename, rm } from '../files/rename-and-remove.js';
import { isReservedDeviceName } from '../paths/path-names.js';
import { copySourceFile } from './file-source.js';
import { type ArchiveLimits, openArchive } from './open-archive.js';

/** Linux counts bytes, of which a Chinese character takes three, and other systems characters. */
const MAX_NAME_BYTES = 255;
/** In characters, so that there is room for a number behind the name. */
const CUT_LENGTH = 70;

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

/** Windows refuses some names that others write into archives, and Linux long ones. */
export function toPortableName(name: string): string {
  const portable = shorten(name).replace(/[<>:"\\|?*\u0000-\u001f]|[. ]$/g, '_');
  return isReservedDeviceName(portable) ? `_${portable}` : portable;
}

function shorten(name: string): string {
  if (process.platform !== 'linux' || Buffer.byteLength(name) <= MAX_NAME_BYTES) return name;
  const ending = cutText(extname(name), 10);
  return `${cutText(name, CUT_LENGTH)}${ending}`;
}
