import { type Request, Router } from 'express';
import multer, { memoryStorage } from 'multer';
import { Refusal } from '../../../utils/system/http/refusal.js';

const MAX_UPLOAD_BYTES = 10 * 2 ** 20;

const upload = multer({
  storage: memoryStorage(),
  limits: { fileSize: MAX_UPLOAD_BYTES },
  // Without it the file names that browsers send arrive garbled.
  defParamCharset: 'utf8',
});

/**
 * Reads the uploads for the routes behind it. It stands apart from them, so that a file which is too large is answered as
 * everywhere, and not as a failure of the route.
 */
export function createUploadParser(...paths: string[]) {
  return Router().post(paths, upload.single('file'));
}

export function requireUpload({ file }: Pick<Request, 'file'>): { filename: string; bytes: Buffer } {
  if (!file) throw new Refusal(400, 'No file uploaded');
  return { filename: file.originalname || 'upload', bytes: file.buffer };
}

export function isPlainText(filename: string): boolean {
  return /\.(?:txt|md|markdown)$/i.test(filename);
}
