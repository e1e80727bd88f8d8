import { mkdirSync, statSync } from 'node:fs';
import { mkdir, stat } from 'node:fs/promises';
import { dirname } from 'node:path';

type FolderOptions = { mode?: number };

/**
 * Makes a folder and those above it, unless they are there. It takes any path that somebody has chosen: where a folder
 * cannot be made because something is missing, as on a drive that was taken away, Node's own way never ends.
 */
export async function makeFolder(path: string, options?: FolderOptions): Promise<void> {
  if (await isFolder(path)) return;
  if (dirname(path) !== path) await makeFolder(dirname(path), options);
  try {
    await mkdir(path, options);
  } catch (error) {
    // Somebody else may just have made it.
    if (!(await isFolder(path))) throw error;
  }
}

/** The same for code that must finish before it returns. */
export function makeFolderSync(path: string, options?: FolderOptions): void {
  if (isFolderNow(path)) return;
  if (dirname(path) !== path) makeFolderSync(dirname(path), options);
  try {
    mkdirSync(path, options);
  } catch (error) {
    if (!isFolderNow(path)) throw error;
  }
}

function isFolder(path: string): Promise<boolean> {
  return stat(path).then(
    (found) => found.isDirectory(),
    () => false,
  );
}

function isFolderNow(path: string): boolean {
  return statSync(path, { throwIfNoEntry: false })?.isDirectory() ?? false;
}
