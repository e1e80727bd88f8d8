import { constants } from 'node:fs';
import { copyFile, mkdir, readdir, utimes } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { noteFileChange } from '#base/files/file-changes.js';
import { createWorkQueue } from '#base/files/work-queue.js';
import { IMPORTED_PICTURES } from '#store/pictures/picture-folders.js';
import { ensureThumbnail } from '../../../system/images/image-thumbnails.js';

type StagedImagesOptions = {
  source: string;
  memoryPath: string;
  /** The folder of the project that gets the pictures. */
  workspacePath: string;
  debugLog: DebugLog;
};

export type ShownPicture = {
  /** By a model. */
  isDrawn: boolean;
  shownAt: string;
};

/** One at a time: a conversation may hold hundreds of pictures, and each takes much memory while it is drawn. */
const thumbnails = createWorkQueue();

/** The pictures that an import from this service has put aside, by the names that messages give them. */
export async function listStagedImages({
  source,
  memoryPath,
}: Pick<StagedImagesOptions, 'source' | 'memoryPath'>) {
  const folder = join(dirname(memoryPath), IMPORTED_PICTURES, (source || 'chatgpt').toLowerCase());
  // Most conversations have no pictures.
  const staged = await readdir(folder).catch(() => []);
  const names = new Set(staged);
  return {
    folder,
    // ChatGPT's are put aside under their ids, with an ending behind.
    find: (name: string) => (names.has(name) ? name : name && staged.find((other) => other.startsWith(name))),
  };
}

/** Brings the pictures of a conversation into its project. */
export async function openStagedImages({ workspacePath, debugLog, ...origin }: StagedImagesOptions) {
  const staged = await listStagedImages(origin);
  const drawn = new Set<string>();

  /** Copies a picture into the project. Answers the name of its file there, or nothing when there is none. */
  async function copyToProject(
    name: string,
    { isDrawn, shownAt }: ShownPicture,
  ): Promise<string | undefined> {
    const fileName = staged.find(name);
    if (!fileName) return undefined;
    const target = join(workspacePath, 'images', fileName);
    try {
      await mkdir(dirname(target), { recursive: true });
      await copyFile(join(staged.folder, fileName), target, constants.COPYFILE_EXCL);
      // Else ten years of pictures would all be of the day of their import.
      const time = Date.parse(shownAt) / 1000;
      if (time) await utimes(target, time, time).catch(() => {});
      noteFileChange(target);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') {
        debugLog('[converter] a picture could not be copied');
        return undefined;
      }
    }
    if (isDrawn) drawn.add(fileName);
    void thumbnails.run('', () => ensureThumbnail(target));
    return fileName;
  }

  return { copyToProject, listDrawn: () => [...drawn] };
}
