import { createReadStream } from 'node:fs';
import { extname } from 'node:path';
import { type Response, Router } from 'express';
import type { DebugLog } from '#base/debug-log.js';
import { onFailure } from '../../utils/system/http/refusal.js';
import { WITHOUT_SCRIPTS } from '../../utils/system/http/send-file.js';
import { ensureThumbnail } from '../../utils/system/images/image-thumbnails.js';
import { convertPhonePhoto } from '../../utils/system/images/phone-photo.js';
import type { FindFile } from './find-file.js';

const CONTENT_TYPES = new Map([
  ['.png', 'image/png'],
  ['.jpg', 'image/jpeg'],
  ['.jpeg', 'image/jpeg'],
  ['.gif', 'image/gif'],
  ['.webp', 'image/webp'],
  ['.svg', 'image/svg+xml'],
]);

/** Serves a file's bytes. Saved pages and graphs show their images from this address. */
export function createRawFileRoute({ findFile, debugLog }: { findFile: FindFile; debugLog: DebugLog }) {
  return Router().get('/fs/raw', onFailure({ error: 'Failed to read raw file' }), async (req, res) => {
    const { path } = await findFile(req.query, { allowMedia: true });
    const wantsThumbnail = req.query.thumbnail === '1' || req.query.thumbnail === 'true';
    const served = (wantsThumbnail && (await ensureThumbnail(path))) || path;
    const type = CONTENT_TYPES.get(extname(served).toLowerCase()) ?? 'application/octet-stream';
    const photo = type === 'image/jpeg' && served === path ? await convertPhonePhoto(path) : null;
    res.set({ 'Content-Type': type, ...WITHOUT_SCRIPTS });
    if (photo) res.end(photo);
    else streamFile(served, res, () => debugLog('[FS] raw file not read'));
  });
}

function streamFile(path: string, res: Response, onFailure: () => void): void {
  const file = createReadStream(path);
  // A reader that leaves early must not keep the file open.
  res.on('close', () => file.destroy());
  file.on('error', () => {
    onFailure();
    if (res.headersSent) res.destroy();
    else res.status(500).end();
  });
  file.pipe(res);
}
