import { readdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { exists, removeFile } from '#base/files/json-file.js';
import { makeFolder } from '#base/files/make-folder.js';
import { moveFile } from '#base/files/move-file.js';
import { createWorkQueue } from '#base/files/work-queue.js';
import { createWorkSlices, filterInSlices } from '#base/processes/work-slices.js';
import { listImportedPictures } from '#shared/imports/imported-picture.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { isDeleted, type MemoryEntry } from '../records/memory-entry.js';
import type { StoreCore } from '../store-core.js';
import { runStoreJob } from '../workers/store-workers.js';
import { createDeletedImports } from './deleted-imports.js';
import { PICTURES_FOLDERS } from './shown-pictures.js';

const RECOVERY_FOLDER = '.recovery';
const THUMBNAILS_FOLDER = '.thumbs';

/** Who changes the memories of a picture last also settles last. */
const changes = createWorkQueue();

/** By this tag, importers know a post. Its files begin with its id, also those that it does not name. */
const POST_TAG = 'tweet_id:';

/** The pictures that imports have put aside for these memories. */
export function listPictures(
  entries: Iterable<Pick<MemoryEntry, 'data'> & { tags?: readonly string[] }>,
): Set<string> {
  const names = new Set<string>();
  for (const { data, tags } of entries) {
    const postId = tagValue(tags, POST_TAG);
    if (postId) names.add(`${postId}-`);
    if (!data) continue;
    for (const { name } of listImportedPictures(data)) names.add(name.normalize());
    // Posts keep the whole path, which may come from another system.
    for (const medium of listOf(data.media)) {
      names.add(textOf(recordOf(medium).localPath).split(/[\\/]/).at(-1)!.normalize());
    }
  }
  names.delete('');
  return names;
}

/**
 * Has pictures follow what the user has done with the memories that showed them: they lie aside for as long as these can come
 * back from the archive, and go with the last one. What a page, a canvas or another memory shows stays.
 */
export async function settlePictures(core: StoreCore, names: ReadonlySet<string>): Promise<void> {
  if (names.size > 0) await changes.run(core.basePath, () => settle(core, names));
}

/** The same for all that lies in the archive, and for posts that are gone: earlier versions have left their pictures in place. */
export async function settleEarlierPictures(core: StoreCore): Promise<void> {
  const memories = (await core.current()).memories();
  const archived = await filterInSlices(memories, isDeleted);
  const gone = await createDeletedImports(core.basePath).read();
  await settlePictures(core, listPictures([...archived, ...gone]));
}

async function settle(core: StoreCore, names: ReadonlySet<string>): Promise<void> {
  const files = (await listFiles(core)).filter(({ name }) => isAmong(name, names));
  if (files.length === 0) return;
  const shown = new Set(await runStoreJob('listShownPictures', [dirname(core.basePath)]));
  const archived = new Set<string>();
  const slices = createWorkSlices();
  for (const entry of (await core.current()).all()) {
    if (slices.isOver()) await slices.next();
    const users = isDeleted(entry) ? archived : shown;
    for (const name of listPictures([entry])) users.add(name);
  }
  for (const { name, folder, fileName } of files) {
    const place = join(folder, fileName);
    const aside = join(folder, RECOVERY_FOLDER, fileName);
    if (isAmong(name, shown)) {
      await moveIfPresent(aside, place);
      continue;
    }
    // It shows as much as the picture, and is made anew when somebody asks for it.
    await removeFile(join(folder, THUMBNAILS_FOLDER, `${fileName}.jpg`));
    // A memory that cannot be read just now may show the picture.
    if (isAmong(name, archived) || core.hasUnreadable()) await moveIfPresent(place, aside);
    else await Promise.all([place, aside].map(removeFile));
  }
}

async function listFiles({ basePath }: StoreCore) {
  const roots = PICTURES_FOLDERS.map((folder) => join(dirname(basePath), folder));
  const folders = await Promise.all(
    roots.map(async (root) => {
      const services = await readdir(root).catch(() => []);
      return services.map((service) => join(root, service));
    }),
  );
  const lists = await Promise.all(
    folders.flat().map(async (folder) => {
      const places = [folder, join(folder, RECOVERY_FOLDER)];
      const names = await Promise.all(places.map((place) => readdir(place).catch(() => [])));
      return [...new Set(names.flat())].map((fileName) => ({ name: fileName.normalize(), folder, fileName }));
    }),
  );
  return lists.flat();
}

/** Some memories know a picture by its file's name, others by that without its ending, and posts by its beginning. */
function isAmong(fileName: string, names: ReadonlySet<string>): boolean {
  return [fileName, fileName.replace(/\.[^.]*$/, ''), fileName.replace(/(?<=^\d+-).*$/, '')].some((name) =>
    names.has(name),
  );
}

async function moveIfPresent(from: string, to: string): Promise<void> {
  if (!(await exists(from)) || (await exists(to))) return;
  await makeFolder(dirname(to));
  await moveFile(from, to);
}
