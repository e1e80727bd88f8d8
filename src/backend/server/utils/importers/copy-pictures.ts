import { mkdir } from 'node:fs/promises';
import { dirname } from 'node:path';
import { copySourceFile, type SourceFile } from '#base/archives/file-source.js';
import { exists } from '#base/files/json-file.js';
import { rename, rm } from '#base/files/rename-and-remove.js';
import { temporaryName } from '#base/files/write-atomic.js';
import { resolveWithinRoot } from '#base/paths/containment.js';
import { IMPORTED_PICTURES } from '#store/pictures/picture-folders.js';
import type { ImportSource } from './importer-contract.js';

type PicturePlaces = {
  source: ImportSource;
  /** The folder of the profile's memories. */
  baseMemoryPath: string;
  findFile: (name: string) => SourceFile | undefined;
};

/** Copies a picture into the profile, where the canvas finds it by its name. Answers whether it is there. */
export function createPictureCopier({ source, baseMemoryPath, findFile }: PicturePlaces) {
  return async function copyPicture(name: string): Promise<boolean> {
    const target = resolveWithinRoot(dirname(baseMemoryPath), `${IMPORTED_PICTURES}/${source}/${name}`);
    if (!target.ok) return false;
    const file = findFile(name);
    return file ? copyOnce(file, target.path) : exists(target.path);
  };
}

/** Copies a file unless its target exists, which the next import passes over. */
export async function copyOnce(file: SourceFile, target: string): Promise<boolean> {
  if (await exists(target)) return true;
  await mkdir(dirname(target), { recursive: true });
  // Under its name only when it is complete: the next import passes over what is there.
  const unfinished = temporaryName(target);
  try {
    await copySourceFile(file, unfinished);
    await rename(unfinished, target);
    return true;
  } finally {
    await rm(unfinished, { force: true });
  }
}
