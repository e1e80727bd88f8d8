import { stat } from 'node:fs/promises';
import { Router } from 'express';
import { errorMessage } from '../../../src/shared/records.js';
import { failWith, Refusal, requireSafe } from '../../utils/http/refusal.js';
import { createHeicConverter } from '../../utils/images/heic-converter.js';
import { deleteStorageFile, writeStorageFile } from '../../utils/storage/change-file.js';
import type { StoragePathResolver } from '../../utils/storage/storage-paths.js';
import { type FindFile, readFileRequest } from './find-file.js';

const HEIC_EXTENSION = /\.hei[cf]$/i;

export function createWriteRoutes({
  findFile,
  resolveStoragePath,
}: StoragePathResolver & { findFile: FindFile }) {
  const router = Router();
  const heicConverter = createHeicConverter();

  router.post(
    '/fs/write',
    async (req, res) => {
      const { filePath, projectId, content } = readFileRequest(req.body);
      if (content === undefined || content === null) throw new Refusal(400, 'content is required');
      if (typeof content !== 'string') throw new Refusal(400, 'content must be text');
      const file = requireSafe(await resolveStoragePath(projectId, filePath, { create: true }));
      await writeStorageFile(file, content);
      res.json({ success: true, message: 'File saved successfully' });
    },
    failWith((message) => message || 'Failed to write file content.', 400),
  );

  router.post(
    '/fs/write-binary',
    async (req, res) => {
      const { filePath, projectId, base64 } = readFileRequest(req.body);
      if (typeof base64 !== 'string' || !base64) throw new Refusal(400, 'base64 content is required');
      const image = await makeShowable(filePath, Buffer.from(base64, 'base64'));
      const file = requireSafe(await resolveStoragePath(projectId, image.filePath, { create: true }));
      const path = await writeStorageFile(file, image.bytes);
      const { bytes, converted } = image;
      res.json({ success: true, bytes: bytes.length, path, filePath: image.filePath, converted });
    },
    failWith((message) => message || 'Failed to write binary file.', 400),
  );

  router.post(
    '/fs/delete',
    async (req, res) => {
      const file = await findFile(req.body, { describeMissing: () => 'File not found' });
      const stats = await stat(file.path);
      if (stats.isDirectory()) throw new Refusal(400, 'Cannot delete directories, only files');
      await deleteStorageFile(file);
      res.json({ success: true, deleted: req.body.filePath });
    },
    failWith((message) => `Failed to delete file: ${message}`),
  );

  /** Photos that the interface cannot show are stored as JPEG. */
  async function makeShowable(filePath: unknown, bytes: Buffer) {
    if (typeof filePath !== 'string' || !HEIC_EXTENSION.test(filePath)) {
      return { filePath, bytes, converted: false };
    }
    const jpeg = await heicConverter.convert(bytes).catch((error) => {
      throw new Refusal(400, errorMessage(error) || 'HEIC conversion failed');
    });
    return { filePath: filePath.replace(HEIC_EXTENSION, '.jpg'), bytes: jpeg, converted: true };
  }

  return router;
}
