import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { isMissing } from '../base/files/json-file.js';

type FilesBelow = {
  /** With "/" on every system. */
  names: string[];
  /** Folders whose files are missing from the list. */
  unreadableFolders: number;
};

/** The files in a folder and so many levels of folders below it. Links are not followed; a missing folder is empty. */
export async function listFilesBelow(root: string, depth: number): Promise<FilesBelow> {
  const names: string[] = [];
  let unreadableFolders = 0;

  async function listFolder(parent: string, depthLeft: number): Promise<void> {
    const entries = await readdir(join(root, parent), { withFileTypes: true });
    for (const entry of entries) {
      const name = parent + entry.name;
      if (entry.isFile()) names.push(name);
      if (!entry.isDirectory() || depthLeft === 0) continue;
      await listFolder(`${name}/`, depthLeft - 1).catch(() => {
        unreadableFolders += 1;
      });
    }
  }

  await listFolder('', depth).catch((error) => {
    if (!isMissing(error)) throw error;
  });
  return { names, unreadableFolders };
}
