/*
 * Searches the folders of PATH in their order for a command, without running it.
 */
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

export function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** The full path of an installed command, or null. */
export function findCommand(command: string, env: NodeJS.ProcessEnv = process.env): string | null {
  // An empty entry, joined with the command, would give a path relative to the working directory.
  const folders = (env.PATH ?? '').split(delimiter).filter(Boolean);
  return folders.map((folder) => join(folder, command)).find(isExecutable) ?? null;
}
