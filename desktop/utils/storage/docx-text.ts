import { decodeCharacters } from '../web-search/html-text.js';
import { openZip } from '../zip/zip-reader.js';

/** The longest books have a few megabytes here; a few kilobytes of archive can claim gigabytes. */
const MAX_DOCUMENT_BYTES = 64 * 1024 * 1024;

/** The plain text of a Word document, or null when the archive holds none. */
export async function readDocxText(path: string): Promise<string | null> {
  const archive = await openZip(path);
  try {
    const document = archive.entries.find(({ name }) => name === 'word/document.xml');
    if (!document) return null;
    if (document.uncompressedSize > MAX_DOCUMENT_BYTES) throw new Error('The document is too large to read.');
    return toPlainText((await archive.read(document)).toString('utf8'));
  } finally {
    await archive.close();
  }
}

function toPlainText(xml: string): string {
  const text = xml
    .replaceAll(/<[^<>]*>/g, readTag)
    .replaceAll(/\n{3,}/g, '\n\n')
    .trim();
  return decodeCharacters(text);
}

function readTag(tag: string): string {
  if (/^<\/?w:p\b/.test(tag)) return '\n';
  if (!tag.endsWith('/>')) return '';
  if (/^<w:tab\b/.test(tag)) return '\t';
  return /^<w:br\b/.test(tag) ? '\n' : '';
}
