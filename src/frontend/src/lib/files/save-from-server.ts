import { explainSilence, readRefusal } from '../server/api.js';
import { downloadFile } from './download-file.js';

/** Saves a file that a route makes, under the name that it gives it, and tells where. Rejects with what the server says went wrong. */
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

/** Names outside Latin-1 stand in a form of their own, and a plain one beside them. */
function readFileName(disposition: string): string | undefined {
  const [, encoded] = /filename\*=UTF-8''([^;]+)/i.exec(disposition) ?? [];
  const [, plain] = /filename="([^"]*)"/i.exec(disposition) ?? [];
  try {
    return encoded ? decodeURIComponent(encoded) : plain;
  } catch {
    return plain;
  }
}
