import { join } from 'node:path';
import { removeFile } from '#base/files/json-file.js';
import { listNames } from '#base/files/list-names.js';
import { settlePictures } from '#store/imports/imported-pictures.js';
import { findOwnPictures } from '#store/imports/shown-pictures.js';
import { openStoreCore } from '#store/store-core.js';
import { runStoreJob } from '#store/workers/store-workers.js';
import { removeThumbnail } from './image-thumbnails.js';
import { isOld, removeUnusedKeptPictures } from './kept-pictures.js';

/**
 * Removes those of the profile's pictures that nothing shows any more, once texts are gone that have shown `left`. Of its own
 * others, one that is new may belong to a text that is just being written.
 */
export async function removeUnusedPictures(profileDir: string, left: ReadonlySet<string>): Promise<void> {
  // Of imported ones, it knows the memories that show them, and those that may come back.
  await settlePictures(openStoreCore(join(profileDir, 'memories')), left);
  await removeUnusedKeptPictures(profileDir, left);
  const folder = join(profileDir, 'files', 'images');
  const candidates: string[] = [];
  for (const name of await listNames(folder)) {
    const isOwn = findOwnPictures(Buffer.from(name))[0] === name;
    if (isOwn && (left.has(name) || (await isOld(join(folder, name))))) candidates.push(name);
  }
  if (candidates.length === 0) return;
  const named = new Set(await runStoreJob('listNamedPictures', [profileDir]));
  for (const path of candidates.filter((name) => !named.has(name)).map((name) => join(folder, name))) {
    await removeThumbnail(path);
    await removeFile(path);
  }
}
