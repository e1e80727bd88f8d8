import { existsSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { SourceFile } from '#base/archives/file-source.js';
import { resolveWithinRoot } from '#base/paths/containment.js';
import { IMPORTED_PICTURES } from '#store/pictures/picture-folders.js';
import { copyOnce } from './chatgpt/image-files.js';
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
    if (!file) return existsSync(target.path);
    await mkdir(dirname(target.path), { recursive: true });
    return copyOnce(file, target.path);
  };
}
