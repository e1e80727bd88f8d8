/*
 * Joins the `/fs` routes into one router around a single path resolver, so that they agree on what
 * a `projectId` means. The finder wraps that resolver and adds a 404 for missing files. Listing
 * gets only the resolver, since it looks for folders; the write and picture routes get both.
 */
import { Router } from 'express';
import type { RouteContext } from '../../server/route-context.js';
import { createStoragePathResolver } from '../../utils/system/storage/storage-paths.js';
import { createFileFinder } from './find-file.js';
import { createListRoute } from './list-folder.js';
import { createPdfPicturesRoute } from './pdf-pictures.js';
import { createRawFileRoute } from './raw-file.js';
import { createReadRoutes } from './read-file.js';
import { createWriteRoutes } from './write-file.js';

type FilesystemContext = Pick<RouteContext, 'debugLog' | 'resolvedPaths' | 'projectIndexUtils'>;

/** The interface's way to the user's files: `projectId` names the storage, `filePath` the file in it. */
export function createFilesystemRoutes({ debugLog, ...context }: FilesystemContext) {
  const { resolveStoragePath } = createStoragePathResolver(context);
  const findFile = createFileFinder(resolveStoragePath);
  return Router().use(
    createListRoute({ resolveStoragePath, resolvedPaths: context.resolvedPaths }),
    createReadRoutes(findFile),
    createRawFileRoute({ findFile, debugLog }),
    createWriteRoutes({ findFile, resolveStoragePath }),
    createPdfPicturesRoute({ findFile, resolveStoragePath }),
  );
}
