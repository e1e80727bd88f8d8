/*
 * Collects the folders that a scan for images should visit, together with the labels that the
 * found images will carry. Folders of projects come from the project index, those of books from
 * the book club's folder, and the rest are fixed places. The images themselves are not looked for
 * here, and a listed project folder need not exist. When the projects or the books cannot be
 * listed, that group is empty and the others remain.
 */
import { join } from 'node:path';
import { readFolder } from '#base/files/read-folder.js';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import type { RouteContext } from '../../../server/route-context.js';
import { bookclubRoot, readIndex } from '../../knowledge/book-club/book-club-store.js';
import { mediaDir } from '../../sync/mobile-media-store/mobile-media-store.js';
import { requireProfileRoot } from '../profiles/profile-root.js';
import { GENERATED_IMAGES } from '../storage/storage-paths.js';
import type { ImageFolder } from './scan-image-folders.js';

type ScanContext = Pick<RouteContext, 'debugLog' | 'resolvedPaths' | 'projectIndexUtils'>;

/**
 * A `prefix` serves twice: as the folder's name below the workspace and as the beginning of the
 * path that is reported for an image.
 */
const PROJECT_FOLDERS = [
  { prefix: GENERATED_IMAGES, type: 'generated' },
  { prefix: 'images', type: 'pasted' },
  { prefix: 'generated-svgs', type: 'svg' },
];

/** Everywhere in the profile where there may be images. */
export async function findImageFolders(context: ScanContext): Promise<ImageFolder[]> {
  // This stands outside the `try` blocks below, so an error from it reaches the caller instead of
  // shortening the list.
  const profileRoot = requireProfileRoot(context.resolvedPaths);
  const profile = { projectId: 'profile', projectName: 'Profile' };
  const files = join(profileRoot, 'files');
  return [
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
}

async function findProjectFolders({
  projectIndexUtils,
  resolvedPaths,
  debugLog,
}: ScanContext): Promise<ImageFolder[]> {
  try {
    const { projects } = await projectIndexUtils.loadProjectsIndex();
    const folders: ImageFolder[] = [];
    const slices = createWorkSlices();
    for (const { id, name, folderName, drawnImages } of projects) {
      // The loop waits here whenever its slice of work is over, so a long index is not gone
      // through in one go.
      if (slices.isOver()) await slices.next();
      // The index may come from a backup, and so from anybody.
      const workspace = resolveWithinRoot(resolvedPaths.projectsPath, folderName || id);
      // A refused folder costs only its own project; the loop goes on with the next.
      if (!workspace.ok) continue;
      const project = { projectId: id, projectName: name || folderName || id };
      for (const { prefix, type } of PROJECT_FOLDERS) {
        folders.push({ ...project, folder: join(workspace.path, prefix), prefix, type, drawn: drawnImages });
      }
    }
    return folders;
  } catch {
    // An error in the middle of the loop ends here too, and the folders gathered until then are
    // dropped with it.
    debugLog('[MediaLibrary] loadProjectsIndex failed');
    return [];
  }
}

async function findBookFolders(profileRoot: string): Promise<ImageFolder[]> {
  try {
    const root = bookclubRoot(profileRoot);
    const entries = await readFolder(root);
    const { books } = await readIndex(profileRoot);
    // A book's folder is named by its id. One that the index does not list is still included,
    // under the general title `Book Club`, but if the index cannot be read at all, no book folder
    // is.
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
