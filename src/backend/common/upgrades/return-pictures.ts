import { dirname, join } from 'node:path';
import { exists } from '#base/files/json-file.js';
import { listNames } from '#base/files/list-names.js';
import { rename } from '#base/files/rename-and-remove.js';
import { IMPORTED_PICTURES } from '../pictures/picture-folders.js';

/** Earlier versions put the pictures of deleted memories aside. They would not come back with them any more. */
export async function returnPictures(basePath: string): Promise<void> {
  const profileDir = dirname(basePath);
  for (const root of [IMPORTED_PICTURES, `profile/${IMPORTED_PICTURES}`].map((name) =>
    join(profileDir, name),
  )) {
    for (const service of await listNames(root)) {
      const aside = join(root, service, '.recovery');
      for (const name of await listNames(aside)) {
        const place = join(root, service, name);
        if (!(await exists(place))) await rename(join(aside, name), place);
      }
    }
  }
}
