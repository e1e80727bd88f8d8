import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { isMissing } from '../../../src/backend/base/files/json-file.js';

/** An earlier updater told installations apart by this file. True when there was one. */
export async function removeLegacyUpdaterId(userDataDir: string): Promise<boolean> {
  try {
    await rm(join(userDataDir, '.updaterId'));
    return true;
  } catch (error) {
    if (isMissing(error)) return false;
    throw error;
  }
}
