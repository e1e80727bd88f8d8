import { extname, join } from 'node:path';
import { findStats } from '#base/files/find-stats.js';
import { type FolderEntry, readFolderSync } from '#base/files/read-folder.js';
import type { MediaLibraryImage } from '#shared/projects/media-library.js';

export type ImageFolder = Pick<MediaLibraryImage, 'projectId' | 'projectName'> & {
  folder: string;
  /** Of the folder, within the storage that the project's id names. */
  prefix: string;
  /** Told by the file where there is none. */
  type?: string;
  /** Names of files that a model has drawn, wherever they lie. */
  drawn?: readonly string[];
};

const IMAGE_EXTENSIONS: ReadonlySet<string> = new Set([
  '.png',
  '.jpg',
  '.jpeg',
  '.gif',
  '.webp',
  '.bmp',
  '.svg',
]);

/** Their images, the newest first. For a thread of its own, with thousands of folders. */
export function scanImageFolders(folders: readonly ImageFolder[]): MediaLibraryImage[] {
  return folders.flatMap(scanFolder).sort((a, b) => b.mtime - a.mtime);
}

function scanFolder({ folder, prefix, type, drawn = [], ...project }: ImageFolder): MediaLibraryImage[] {
  return listEntries(folder)
    .filter((entry) => entry.isFile() && !entry.name.startsWith('.'))
    .map(({ name }) => ({ name, extension: extname(name).toLowerCase() }))
    .filter(({ extension }) => IMAGE_EXTENSIONS.has(extension))
    .map(({ name, extension }) => {
      const stats = findStats(join(folder, name));
      return {
        ...project,
        filePath: prefix ? `${prefix}/${name}` : name,
        fileName: name,
        type: drawn.includes(name) ? 'generated' : (type ?? (extension === '.svg' ? 'svg' : 'pasted')),
        ext: extension.slice(1),
        size: stats?.size ?? 0,
        mtime: stats?.mtimeMs ?? 0,
      };
    });
}

/** A folder that cannot be read adds nothing: most projects have no images. */
function listEntries(folder: string): FolderEntry[] {
  try {
    return readFolderSync(folder);
  } catch {
    return [];
  }
}
