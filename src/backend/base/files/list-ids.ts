import { readdir } from 'node:fs/promises';
import { isMissing } from './json-file.js';

const ENDING = '.json';

/**
 * The ids of what a folder keeps, each in a file `<id>.json`. Sync services put copies beside them, such as
 * `<id> (conflicted copy).json`: shown, they would double everything, and nobody could open or delete them.
 */
export async function listIds(folder: string, isId: (name: string) => boolean): Promise<string[]> {
  try {
    const names = await readdir(folder);
    return names
      .filter((name) => name.endsWith(ENDING))
      .map((name) => name.slice(0, -ENDING.length))
      .filter(isId);
  } catch (error) {
    if (isMissing(error)) return [];
    throw error;
  }
}
