import { toPortableFileName } from '#shared/texts/portable-file-name.js';
import { showToast } from '../window/toast.js';

/** Long enough to read the name of a file. */
export const PLACE_SHOWN_MS = 8000;

/**
 * Hands a file to the user, and tells where it is: the application's own window has no list of downloads. What is `done` is
 * said before it.
 */
export function downloadFile(file: Blob, fileName: string, done = 'Saved.'): void {
  const place = downloadQuietly(file, fileName);
  showToast(`${done} ${place}`, PLACE_SHOWN_MS, 'success');
}

/** For screens with a place of their own for such news: gives the words that tell where the file is. */
export function downloadQuietly(file: Blob, suggestedName: string): string {
  // As the browser would name it by itself, so that the user finds it by what they are told.
  const fileName = toPortableFileName(suggestedName);
  const address = URL.createObjectURL(file);
  const link = document.createElement('a');
  link.href = address;
  link.download = fileName;
  link.click();
  URL.revokeObjectURL(address);
  return `It is among your downloads: ${fileName}`;
}
