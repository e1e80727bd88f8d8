import { explainSilence, readRefusal } from '../server/api.js';
import { downloadFile } from './download-file.js';

/**
 * Saves a file that a route makes, under the name that the route gives it. Resolves to words for the user that tell
 * where it is, and rejects with what the server says went wrong.
 */
export async function saveFromServer(
  path: string,
  fallbackName: string,
  request?: RequestInit,
): Promise<string> {
  const response = await fetch(path, request).catch(explainSilence);
  if (!response.ok) throw await readRefusal(response);
  const file = await response.blob().catch(explainSilence);
  return downloadFile(file, readFileName(response.headers.get('Content-Disposition') ?? '') || fallbackName);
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
