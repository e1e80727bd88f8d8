import type { StoredFile } from '#shared/projects/files.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { sendJson } from '../server/api.js';

/** Puts a file of the user into the project's workspace; gives the path under which the server has kept it. */
export async function storeFile(file: Blob, filePath: string, projectId: string): Promise<string> {
  return storeBytes(file.size > 0 ? await readBase64(file) : '', filePath, projectId);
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

function readBase64(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result).split(',')[1] ?? '');
    reader.onerror = () => reject(new Error(`The file cannot be read: ${errorMessage(reader.error)}`));
    reader.readAsDataURL(file);
  });
}
