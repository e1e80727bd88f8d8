import { basename, dirname, join } from 'node:path';

/** Where the build has put a script that runs as a worker or process of its own; in tests there is none. */
export function getScriptPath(name: string, moduleFolder: string): string {
  // The build may move the module that asks into a shared chunk, one folder below the scripts.
  return join(basename(moduleFolder) === 'chunks' ? dirname(moduleFolder) : moduleFolder, name);
}
