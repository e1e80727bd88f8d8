/*
 * Lists the images of the profile, its projects, the book club and the mobile chat as one array.
 * Sources are gathered first, each with a folder to read and the labels for its images; then they
 * are scanned side by side, and the results are joined and sorted by time of change. Failures stay
 * local: a group of sources that cannot be listed or a folder that cannot be read counts as empty.
 */
import { readdir, stat } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import type { MediaLibraryImage } from '#shared/projects/media-library.js';
import type { RouteContext } from '../../../server/route-context.js';
import { bookclubRoot, readIndex } from '../../knowledge/book-club/book-club-store.js';
import { mediaDir } from '../../sync/mobile-media-store/mobile-media-store.js';
import { requireProfileRoot } from '../profiles/profile-root.js';
import { GENERATED_IMAGES } from '../storage/storage-paths.js';

type ScanContext = Pick<RouteContext, 'debugLog' | 'resolvedPaths' | 'projectIndexUtils'>;

/**
 * `folder` is the place on disk and `prefix` the beginning of the reported `filePath`. The
 * project's id and name are copied onto each image as they are.
 */
type Source = Pick<MediaLibraryImage, 'projectId' | 'projectName'> & {
  folder: string;
  /** Of the folder, within the storage that the project's id names. */
  prefix: string;
  /** Told by the file where there is none. */
  type?: string;
  /** Names of files that a model has drawn, wherever they lie. */
  drawn?: readonly string[];
};

/**
 * Extensions are compared in lower case and with their dot, so `photo.PNG` counts and a name
 * without an extension does not.
 */
const IMAGE_EXTENSIONS: ReadonlySet<string> = new Set([
  '.png',
  '.jpg',
  '.jpeg',
  '.gif',
  '.webp',
  '.bmp',
  '.svg',
]);
const PROJECT_FOLDERS = [
  { prefix: GENERATED_IMAGES, type: 'generated' },
  { prefix: 'images', type: 'pasted' },
  { prefix: 'generated-svgs', type: 'svg' },
];

/** The newest first. A folder that cannot be read adds nothing. */
export async function listImages(context: ScanContext): Promise<MediaLibraryImage[]> {
  const profileRoot = requireProfileRoot(context.resolvedPaths);
  const profile = { projectId: 'profile', projectName: 'Profile' };
  const files = join(profileRoot, 'files');
  const sources: Source[] = [
    ...(await findProjectFolders(context)),
    {
      ...profile,
      folder: join(context.resolvedPaths.projectsPath, GENERATED_IMAGES),
      prefix: GENERATED_IMAGES,
      type: 'generated',
    },
    { ...profile, folder: files, prefix: '' },
    { ...profile, folder: join(files, 'images'), prefix: 'images', type: 'pasted' },
    ...(await findBookFolders(profileRoot)),
    {
      projectId: 'mobile-media',
      projectName: 'Lumora chat',
      folder: mediaDir(profileRoot),
      prefix: '',
      type: 'mobile',
    },
  ];
  // `scanFolder` catches its own read errors, which matters here: a single rejection would make
  // `Promise.all` fail for the whole list.
  const images = await Promise.all(sources.map(scanFolder));
  return images.flat().sort((a, b) => b.mtime - a.mtime);
}

async function findProjectFolders({
  projectIndexUtils,
  resolvedPaths,
  debugLog,
}: ScanContext): Promise<Source[]> {
  try {
    const { projects } = await projectIndexUtils.loadProjectsIndex();
    const folders: Source[] = [];
    const slices = createWorkSlices();
    for (const { id, name, folderName, drawnImages } of projects) {
      if (slices.isOver()) await slices.next();
      // The index may come from a backup, and so from anybody.
      const workspace = resolveWithinRoot(resolvedPaths.projectsPath, folderName || id);
      // Skips this project alone when its folder does not resolve within the projects' root.
      if (!workspace.ok) continue;
      const project = { projectId: id, projectName: name || folderName || id };
      for (const { prefix, type } of PROJECT_FOLDERS) {
        // The same list of drawn names goes to all three folders, as it does not say in which of
        // them a file lies.
        folders.push({ ...project, folder: join(workspace.path, prefix), prefix, type, drawn: drawnImages });
      }
    }
    return folders;
  } catch {
    // What was gathered before the error is given up, so the list holds either the whole index or
    // no project.
    debugLog('[MediaLibrary] loadProjectsIndex failed');
    return [];
  }
}

async function findBookFolders(profileRoot: string): Promise<Source[]> {
  try {
    const root = bookclubRoot(profileRoot);
    const entries = await readdir(root, { withFileTypes: true });
    const { books } = await readIndex(profileRoot);
    // Turns the index into a lookup by id, which is also the folder's name. A folder without a
    // title there is still shown, as `Book Club`.
    const titles = new Map(books.map(({ id, title }) => [id, title]));
    return entries
      .filter((entry) => entry.isDirectory())
      .map(({ name }) => ({
        projectId: 'book-club',
        projectName: titles.get(name) ?? 'Book Club',
        folder: join(root, name, 'images'),
        prefix: `${name}/images`,
        type: 'book',
      }));
  } catch {
    return [];
  }
}

/**
 * The rest pattern leaves just the project's id and name in `project`, so neither the folder on
 * disk nor the list of drawn names gets into the result.
 */
async function scanFolder({
  folder,
  prefix,
  type,
  drawn = [],
  ...project
}: Source): Promise<MediaLibraryImage[]> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  // Only files directly in the folder count. That keeps the images of `files/images` from
  // appearing a second time through the source for `files`.
  const images = entries
    .filter((entry) => entry.isFile() && !entry.name.startsWith('.'))
    .map(({ name }) => ({ name, extension: extname(name).toLowerCase() }))
    .filter(({ extension }) => IMAGE_EXTENSIONS.has(extension));
  return Promise.all(
    images.map(async ({ name, extension }) => {
      // A file that vanishes after the folder was read stays in the list with size 0 and time 0,
      // and so sorts to the end.
      const { size, mtimeMs } = await stat(join(folder, name)).catch(() => ({ size: 0, mtimeMs: 0 }));
      // A drawn name outweighs the type of the source: a file in `images` that is listed in
      // `drawn` becomes `generated`, not `pasted`. Where the source has no type, `logo.svg`
      // becomes `svg` and `logo.png` becomes `pasted`.
      return {
        ...project,
        filePath: prefix ? `${prefix}/${name}` : name,
        fileName: name,
        type: drawn.includes(name) ? 'generated' : (type ?? (extension === '.svg' ? 'svg' : 'pasted')),
        ext: extension.slice(1),
        size,
        mtime: mtimeMs,
      };
    }),
  );
}
