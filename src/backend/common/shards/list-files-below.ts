import { join } from 'node:path';
import { isMissing } from '#base/files/json-file.js';
import { readFolderSync } from '#base/files/read-folder.js';

type FilesBelow = {
  /** With "/" on every system. */
  names: string[];
  /** Folders whose files are missing from the list. */
  unreadableFolders: number;
};

/**
 * The files in a folder and so many levels of folders below it; for workers. Links are not followed, and a missing folder
 * is empty.
 */
export function listFilesBelow(root: string, depth: number): FilesBelow {
  const names: string[] = [];
  let unreadableFolders = 0;

  function listFolder(parent: string, depthLeft: number): void {
    for (const entry of readFolderSync(join(root, parent))) {
      const name = parent + entry.name;
      if (entry.isFile()) names.push(name);
      if (!entry.isDirectory() || depthLeft === 0) continue;
      try {
        listFolder(`${name}/`, depthLeft - 1);
      } catch {
        unreadableFolders += 1;
      }
    }
  }

  try {
    listFolder('', depth);
  } catch (error) {
    if (!isMissing(error)) throw error;
  }
  return { names, unreadableFolders };
}
