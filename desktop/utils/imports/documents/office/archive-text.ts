import { type DocumentParts, openDocumentParts } from '../document-parts.js';
import { readBookText } from './book-text.js';
import { readOpenDocumentText } from './open-document-text.js';
import { readSlidesText } from './slides-text.js';
import { readWordText } from './word-text.js';

type ReadParts = (parts: DocumentParts) => Promise<string | null>;

/** The text of an office document or a book, given by its path or its bytes. Null when the archive is something else. */
export const readArchiveText = (source: string | Uint8Array) =>
  readWith(source, [readWordText, readSlidesText, readBookText, readOpenDocumentText]);

/** The same for Word alone. */
export const readDocxText = (source: string | Uint8Array) => readWith(source, [readWordText]);

async function readWith(source: string | Uint8Array, readers: ReadParts[]): Promise<string | null> {
  // Between threads, all that is left of a buffer are its bytes.
  const parts = await openDocumentParts(typeof source === 'string' ? source : Buffer.from(source));
  try {
    for (const read of readers) {
      const text = await read(parts);
      if (text !== null) return tidyText(text);
    }
    return null;
  } finally {
    await parts.close();
  }
}

/** Without the places where a word may be divided: nobody would find it. */
function tidyText(text: string): string {
  return text
    .replaceAll('\u00AD', '')
    .replaceAll(/\n{3,}/g, '\n\n')
    .trim();
}
