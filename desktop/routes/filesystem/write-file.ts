import { stat } from 'node:fs/promises';
import { Router } from 'express';
import type { StoredFile } from '#shared/projects/files.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { onFailure, Refusal, requireSafe } from '../../utils/system/http/refusal.js';
import { createHeicConverter } from '../../utils/system/images/heic-converter.js';
import { deleteStorageFile, writeStorageFile } from '../../utils/system/storage/change-file.js';
import type { StoragePathResolver } from '../../utils/system/storage/storage-paths.js';
import { type FindFile, readFileRequest } from './find-file.js';

const HEIC_EXTENSION = /\.hei[cf]$/i;
const TIFF_EXTENSION = /\.tiff?$/i;

export function createWriteRoutes({
  findFile,
  resolveStoragePath,
}: StoragePathResolver & { findFile: FindFile }) {
  const router = Router();
  const converters = [
    { extension: HEIC_EXTENSION, convert: createHeicConverter().convert },
    { extension: TIFF_EXTENSION, convert: createHeicConverter({ format: 'TIFF' }).convert },
  ];

  router.post('/fs/write', onFailure({ status: 400 }), async (req, res) => {
    const { filePath, projectId, content, base } = readFileRequest(req.body);
    if (content === undefined || content === null) throw new Refusal(400, 'content is required');
    if (typeof content !== 'string') throw new Refusal(400, 'content must be text');
    const file = requireSafe(await resolveStoragePath(projectId, filePath, { create: true }));
    await writeStorageFile(file, content, typeof base === 'string' ? base : undefined);
    res.json({ success: true, message: 'File saved successfully' });
  });

  router.post('/fs/write-binary', onFailure({ status: 400 }), async (req, res) => {
    const { filePath, projectId, base64 } = readFileRequest(req.body);
    if (typeof base64 !== 'string' || !base64) throw new Refusal(400, 'base64 content is required');
    const image = await makeShowable(filePath, Buffer.from(base64, 'base64'));
    const file = requireSafe(await resolveStoragePath(projectId, image.filePath, { create: true }));
    const path = await writeStorageFile(file, image.bytes);
    const { bytes, converted } = image;
    const stored = { bytes: bytes.length, path, filePath: String(image.filePath), converted };
    res.json({ success: true, ...stored } satisfies StoredFile);
  });

  router.post('/fs/delete', onFailure({ error: 'Failed to delete file:' }), async (req, res) => {
    const file = await findFile(req.body, { describeMissing: () => 'File not found' });
    const stats = await stat(file.path);
    if (stats.isDirectory()) throw new Refusal(400, 'Cannot delete directories, only files');
    await deleteStorageFile(file);
    res.json({ success: true, deleted: req.body.filePath });
  });

  /** Photos that neither the interface nor models can read are stored as JPEG. */
  async function makeShowable(filePath: unknown, bytes: Buffer) {
    const converter = converters.find(({ extension }) => extension.test(String(filePath)));
    if (!converter) return { filePath, bytes, converted: false };
    const jpeg = await converter.convert(bytes).catch((error) => {
      throw new Refusal(400, errorMessage(error) || 'HEIC conversion failed');
    });
    return { filePath: String(filePath).replace(converter.extension, '.jpg'), bytes: jpeg, converted: true };
  }

  return router;
}
