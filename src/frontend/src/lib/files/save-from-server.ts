import { explainSilence, readRefusal } from '../server/api.js';
import { downloadFile } from './download-file.js';

/**
 * Saves a file that a route makes, under the name that the route gives it, and tells the user where it is. Rejects with what
 * the server says went wrong.
 */
export async function saveFromServer(
  path: string,
  fallbackName: string,
  { request, done }: { request?: RequestInit; done?: string } = {},
): Promise<void> {
  const response = await fetch(path, request).catch(explainSilence);
  if (!response.ok) throw await readRefusal(response);
  const file = await response.blob().catch(explainSilence);
  const name = readFileName(response.headers.get('Content-Disposition') ?? '') || fallbackName;
  downloadFile(file, name, done);
}

/**
 * The file name in a `Content-Disposition` header. One with letters outside Latin-1 stands in `filename*`, and a plain
 * one beside it.
 */
function readFileName(disposition: string): string | undefined {
  const [, encoded] = /filename\*=UTF-8''([^;]+)/i.exec(disposition) ?? [];
  const [, plain] = /filename="([^"]*)"/i.exec(disposition) ?? [];
  try {
    return encoded ? decodeURIComponent(encoded) : plain;
  } catch {
    return plain;
  }
}
