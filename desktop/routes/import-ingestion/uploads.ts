import { basename, dirname } from 'node:path';
import type { Request, RequestHandler, Response } from 'express';
import multer, { diskStorage, memoryStorage } from 'multer';
import { rm } from '#base/files/rename-and-remove.js';
import { temporaryName } from '#base/files/write-atomic.js';
import type { ResolvedPaths } from '../../utils/system/profiles/profile-storage.js';

export const MAX_DOCUMENT_BYTES = 100 * 2 ** 20;
const MAX_EXPORT_BYTES = 64 * 2 ** 30;

/** Without it the file names that browsers send arrive garbled. */
const COMMON = { defParamCharset: 'utf8' };

/** Documents, held in memory. */
export const documentUpload = multer({
  ...COMMON,
  storage: memoryStorage(),
  limits: { fileSize: MAX_DOCUMENT_BYTES },
});

/**
 * Exports of chat histories, as the services deliver them: they may be larger than the memory, so they go to the
 * profile's folder, where the next start removes what a crash has left. Their routes are wrapped in `deleteUploads`.
 */
export function createExportUpload(
  { memoryPath }: Pick<ResolvedPaths, 'memoryPath'>,
  fileSize = MAX_EXPORT_BYTES,
) {
  const storage = diskStorage({
    destination: (_req, _file, done) => done(null, dirname(memoryPath)),
    filename: (_req, _file, done) => done(null, basename(temporaryName(memoryPath))),
  });
  return multer({ ...COMMON, storage, limits: { fileSize } });
}

/** Deletes the uploaded files once the route is done with them, also when it fails. */
export function deleteUploads(handle: (req: Request, res: Response) => Promise<void>): RequestHandler {
  return async (req, res) => {
    try {
      await handle(req, res);
    } finally {
      await Promise.all(listUploads(req).map(({ path }) => rm(path, { force: true })));
    }
  };
}

function listUploads({ file, files = [] }: Request): Express.Multer.File[] {
  const several = Array.isArray(files) ? files : Object.values(files).flat();
  return file ? [file, ...several] : several;
}

/** "12.5MB" */
export function formatSize({ size }: Express.Multer.File): string {
  return `${Number((size / 2 ** 20).toFixed(2))}MB`;
}
