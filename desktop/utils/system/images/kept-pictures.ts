import { stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { removeFile } from '#base/files/json-file.js';
import { listNames } from '#base/files/list-names.js';
import { makeFolder } from '#base/files/make-folder.js';
import { copyWhole } from '#base/files/move-file.js';
import { DAY_MS } from '#shared/values/durations.js';
import { PICTURE_NAME } from '#shared/values/picture-type.js';
import { runStoreJob } from '#store/workers/store-workers.js';
import { removeThumbnail } from './image-thumbnails.js';

/**
 * Pictures of deleted projects and books that pages, pieces of writing or canvases still show: in a folder for each project,
 * under the same paths as there. The texts stay as they are, and so do their earlier versions.
 */
export const KEPT_PICTURES = 'files/kept-pictures';

const HIDDEN = /(?:^|\/)\./;
/** Folders below a project or a book, and below the one for all books. */
const DEPTH = '2';

type Settling = {
  /** What is or will be deleted, as long as it is there. */
  source?: string;
  /** Before each path, where the source is only a part of what the id names. */
  prefix?: string;
  mayGo?: (path: string) => boolean;
};

/** Keeps those of the source that a text shows, and removes kept ones that none shows any more. */
export async function settleKeptPictures(
  profileDir: string,
  projectId: string,
  { source, prefix = '', mayGo = () => true }: Settling = {},
): Promise<void> {
  const folder = join(profileDir, KEPT_PICTURES, projectId, prefix);
  const kept = await listPictures(folder);
  const left = source ? await listPictures(source) : [];
  const names = [...new Set([...kept, ...left])];
  if (names.length === 0) return;
  const paths = names.map((name) => prefix + name);
  const found = await runStoreJob('listShownFiles', [profileDir, projectId, source ?? '', ...paths]);
  const shown = new Set(found.map((path) => path.slice(prefix.length)));
  for (const name of left.filter((each) => shown.has(each) && !kept.includes(each))) {
    const path = join(folder, name);
    await makeFolder(dirname(path));
    await copyWhole(join(source!, name), path);
  }
  for (const path of kept.filter((each) => !shown.has(each)).map((each) => join(folder, each))) {
    if (!mayGo(path)) continue;
    await removeThumbnail(path);
    await removeFile(path);
  }
}

/** The same for all, once texts are gone that have shown `left`. A new one may belong to a text that is just being written. */
export async function removeUnusedKeptPictures(profileDir: string, left: ReadonlySet<string>): Promise<void> {
  const root = join(profileDir, KEPT_PICTURES);
  for (const projectId of await listNames(root)) {
    const free = new Set<string>();
    for (const name of await listPictures(join(root, projectId))) {
      const path = join(root, projectId, name);
      if (left.has(basename(path)) || (await isOld(path))) free.add(path);
    }
    if (free.size > 0) await settleKeptPictures(profileDir, projectId, { mayGo: (path) => free.has(path) });
  }
}

/**
 * Whether no text that shows it can be still on its way. A sync service may bring an old picture before its page; only the
 * time of the last change that the system notes by itself tells when it came.
 */
export async function isOld(path: string): Promise<boolean> {
  const { mtimeMs, ctimeMs } = await stat(path);
  return Date.now() - Math.max(mtimeMs, ctimeMs) > DAY_MS;
}

async function listPictures(folder: string): Promise<string[]> {
  const { names } = await runStoreJob('listFiles', [folder, DEPTH]);
  return names.filter((name) => PICTURE_NAME.test(name) && !HIDDEN.test(name));
}
