import { dirname, join } from 'node:path';
import { exists } from '#base/files/json-file.js';
import { makeFolder } from '#base/files/make-folder.js';
import { copyWhole } from '#base/files/move-file.js';
import { KEPT_PICTURES } from '#store/pictures/picture-folders.js';
import { runStoreJob } from '#store/workers/store-workers.js';

type DeletedFiles = {
  projectId: string;
  source: string;
  /** Where the source is only a part of what the id names. */
  prefix?: string;
};

/** Before files are deleted: copies the pictures among them that other texts show. */
export async function keepShownPictures(
  profileDir: string,
  { projectId, source, prefix = '' }: DeletedFiles,
): Promise<void> {
  for (const name of await runStoreJob('listShownPictures', [profileDir, projectId, source])) {
    const path = join(profileDir, KEPT_PICTURES, projectId, prefix, name);
    if (await exists(path)) continue;
    await makeFolder(dirname(path));
    await copyWhole(join(source, name), path);
  }
}
