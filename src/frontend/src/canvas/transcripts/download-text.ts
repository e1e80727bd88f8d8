import { downloadFile } from '#lib/files/download-file.js';

/** Hands a text to the user as a file. */
export function downloadText(text: string, fileName: string, mediaType: string, done?: string): void {
  downloadFile(new Blob([text], { type: mediaType }), fileName, done);
}
