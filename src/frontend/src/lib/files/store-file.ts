import type { StoredFile } from '#shared/projects/files.js';
import { sendJson } from '../server/api.js';
import { readAsDataUrl } from './read-as-data-url.js';

/** Puts a file of the user into the project's workspace; gives the path under which the server has kept it. */
export async function storeFile(file: Blob, filePath: string, projectId: string): Promise<string> {
  const [, base64 = ''] = (await readAsDataUrl(file)).split(',');
  return storeBytes(base64, filePath, projectId);
}

export async function storeBytes(base64: string, filePath: string, projectId: string): Promise<string> {
  if (!base64) {
    await sendJson('POST', '/api/fs/write', { filePath, projectId, content: '' });
    return filePath;
  }
  const stored = await sendJson<StoredFile>('POST', '/api/fs/write-binary', {
    filePath,
    projectId,
    base64,
  });
  return stored.filePath;
}

/** From "image/svg+xml" to "svg"; "png" for an image without a telling type. */
export function imageExtension(mimeType: string): string {
  return /^image\/([a-z0-9]+)/i.exec(mimeType)?.[1]?.toLowerCase() ?? 'png';
}
