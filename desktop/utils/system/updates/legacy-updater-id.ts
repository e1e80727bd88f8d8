import { join } from 'node:path';
import { removeFile } from '#base/files/json-file.js';

/** An earlier updater told installations apart by this file. True when there was one. */
export function removeLegacyUpdaterId(userDataDir: string): Promise<boolean> {
  return removeFile(join(userDataDir, '.updaterId'));
}
