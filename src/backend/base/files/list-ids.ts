import { listNames } from './list-names.js';

const ENDING = '.json';

/**
 * The ids of what a folder keeps, each in a file `<id>.json`. Sync services put copies beside them, such as
 * `<id> (conflicted copy).json`: shown, they would double everything, and nobody could open or delete them.
 */
export async function listIds(folder: string, isId: (name: string) => boolean): Promise<string[]> {
  const names = await listNames(folder);
  return names
    .filter((name) => name.endsWith(ENDING))
    .map((name) => name.slice(0, -ENDING.length))
    .filter(isId);
}
