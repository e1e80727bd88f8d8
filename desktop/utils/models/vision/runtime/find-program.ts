import { join } from 'node:path';
import { type FolderEntry, readFolderSync } from '#base/files/read-folder.js';

const MAX_DEPTH = 3;

/** A file of this name in the folder or up to three levels below: the archives of each system are laid out differently. */
export function findProgram(root: string, name: string): string | null {
  const folders = [{ path: root, depth: 0 }];
  for (let folder = folders.pop(); folder; folder = folders.pop()) {
    const { path, depth } = folder;
    const entries = listFolder(path);
    const program = entries.find((entry) => entry.isFile() && entry.name.toLowerCase() === name);
    if (program) return join(path, program.name);
    if (depth === MAX_DEPTH) continue;
    for (const entry of entries) {
      if (entry.isDirectory()) folders.push({ path: join(path, entry.name), depth: depth + 1 });
    }
  }
  return null;
}

function listFolder(path: string): FolderEntry[] {
  try {
    return readFolderSync(path);
  } catch {
    // Before the first download there is none.
    return [];
  }
}
