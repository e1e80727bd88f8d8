import { listNames } from './list-names.js';
import { withoutSyncCopies } from './sync-copies.js';

const ENDING = '.json';

/** The ids of what a folder keeps, each in a file `<id>.json`. */
export async function listIds(folder: string, isId: (name: string) => boolean): Promise<string[]> {
  const names = await listNames(folder);
  return withoutSyncCopies(names.filter((name) => name.endsWith(ENDING)))
    .map((name) => name.slice(0, -ENDING.length))
    .filter(isId);
}
