import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { Router } from 'express';
import type { PdfPictures } from '#shared/projects/files.js';
import { errorMessage, textOf } from '#shared/values/unknown-values.js';
import { drawPdfPages } from '../../utils/imports/documents/pdf-pictures.js';
import { onFailure, Refusal, requireSafe } from '../../utils/system/http/refusal.js';
import { writeStorageFile } from '../../utils/system/storage/change-file.js';
import type { StoragePathResolver } from '../../utils/system/storage/storage-paths.js';
import type { FindFile } from './find-file.js';

/** Each goes out with every message, and costs as much as a thousand words. */
const MOST_PAGES = 20;

/** For PDFs whose words cannot be read: puts pictures of their pages beside them, which models can look at. */
export function createPdfPicturesRoute({
  findFile,
  resolveStoragePath,
}: StoragePathResolver & { findFile: FindFile }) {
  const router = Router();

  router.post('/fs/pdf-pictures', onFailure({ status: 400 }), async (req, res) => {
    const { path } = await findFile(req.body);
    const { pageCount, pictures } = await drawPdfPages(await readFile(path), MOST_PAGES).catch((error) => {
      throw new Refusal(415, errorMessage(error));
    });
    const { projectId, filePath: pdfPath } = req.body;
    const folder = await findFreeFolder(projectId, `${textOf(pdfPath).replace(/\.pdf$/i, '')} pages`);
    const stored: PdfPictures['pictures'] = [];
    for (const [index, picture] of pictures.entries()) {
      const filePath = `${folder}/page ${index + 1}.jpg`;
      const file = requireSafe(await resolveStoragePath(projectId, filePath, { create: true }));
      await writeStorageFile(file, picture);
      stored.push({ filePath, fileSize: picture.length });
    }
    res.json({ pageCount, pictures: stored } satisfies PdfPictures);
  });

  /** Whatever lies in a folder of that name stays as it is, also pages on which somebody has drawn since. */
  async function findFreeFolder(projectId: unknown, wanted: string): Promise<string> {
    for (let number = 1; ; number++) {
      const folder = number > 1 ? `${wanted}-${number}` : wanted;
      if (!existsSync(requireSafe(await resolveStoragePath(projectId, folder)).path)) return folder;
    }
  }

  return router;
}
