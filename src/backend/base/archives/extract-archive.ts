import { mkdir } from 'node:fs/promises';
import { dirname, extname, join, parse } from 'node:path';
import { cutText } from '#shared/texts/cut-text.js';
import { toPortableFileName } from '#shared/texts/portable-file-name.js';
import { toNameForm } from '#shared/texts/same-name.js';
import { rename, rm } from '../files/rename-and-remove.js';
import { copySourceFile } from './file-source.js';
import { openArchive } from './open-archive.js';

/** Linux counts bytes, of which a Chinese character takes three, and other systems characters. */
const MAX_NAME_BYTES = 255;
/** In characters, so that there is room for a number behind the name. */
const CUT_LENGTH = 70;

/** Unpacks a whole ZIP archive into a new folder. The folder appears once it is complete, or not at all. */
export async function extractArchive(archivePath: string, folder: string): Promise<void> {
  // Always the same name, so that what a crash has left there is replaced.
  const unfinished = `${folder}.unfinished`;
  const archive = await openArchive(archivePath);
  try {
    await rm(unfinished, { recursive: true, force: true });
    await mkdir(unfinished, { recursive: true });
    const findPlace = createPlaceFinder(unfinished);
    for (const file of archive.files) {
      const target = findPlace(file.path);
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

/**
 * Tells where each file of an archive goes in a folder. Two files stay two where this system takes their names for one,
 * and each archive gets the same places every time.
 */
export function createPlaceFinder(folder: string): (path: string) => string {
  const taken = new Set<string>();
  return (path) => {
    const wanted = join(folder, ...path.split('/').map(toPortableName));
    for (let number = 1; ; number++) {
      const place = numberName(wanted, number);
      const key = toNameForm(place).toLowerCase();
      if (taken.has(key)) continue;
      taken.add(key);
      return place;
    }
  };
}

/** "a.txt", then "a (2).txt" and so on. */
export function numberName(path: string, number: number): string {
  if (number === 1) return path;
  const { dir, name, ext } = parse(path);
  return join(dir, `${name} (${number})${ext}`);
}

/** Windows refuses some names that others write into archives, and Linux long ones. */
export function toPortableName(name: string): string {
  return toPortableFileName(shorten(name));
}

function shorten(name: string): string {
  if (process.platform !== 'linux' || Buffer.byteLength(name) <= MAX_NAME_BYTES) return name;
  const ending = cutText(extname(name), 10);
  return `${cutText(name, CUT_LENGTH)}${ending}`;
}
