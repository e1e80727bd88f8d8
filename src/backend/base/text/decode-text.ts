import { createTextDecoder } from './create-text-decoder.js';
import { findEncoding } from './find-encoding.js';

/**
 * The text of a file in whatever encoding it was saved, or null for what is no text. A mark at its beginning stays:
 * spreadsheets need it to read the file again.
 */
export function decodeText(bytes: Uint8Array): string | null {
  const encoding = findEncoding(bytes);
  return encoding && decodeAs(bytes, encoding);
}

export function decodeAs(bytes: Uint8Array, encoding: string): string {
  // Without `stream`, Node.js 20 reads windows-1252 as Latin-1 and loses € ’ “.
  return createTextDecoder(encoding).decode(bytes, { stream: true });
}
