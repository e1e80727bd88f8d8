import { decodeXML } from 'entities';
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

/** Stand for a table's tags until all is read. No text may hold these characters. */
const CELL_START = '\uFDD0';
const CELL_END = '\uFDD1';
const ROW_END = '\uFDD2';

function toPlainText(xml: string): string {
  const text = xml
    .replaceAll(/<[^<>]*>/g, readTag)
    .replaceAll(/\uFDD0([^\uFDD0\uFDD1]*)\uFDD1/g, (_, cell: string) => `${joinParagraphs(cell)}\t`)
    .replaceAll(/\t?\uFDD2/g, '\n')
    // What is left belongs to tables with tables in them.
    .replaceAll(/[\uFDD0\uFDD1]/g, '')
    .replaceAll(/\n{3,}/g, '\n\n')
    .trim();
  return decodeXML(text);
}

/** The paragraphs of a cell would tear its row apart. */
function joinParagraphs(cell: string): string {
  const lines = cell.split('\n').map((line) => line.trim());
  return lines.filter(Boolean).join(' ');
}

function readTag(tag: string): string {
  if (/^<\/?w:p\b/.test(tag)) return '\n';
  if (/^<w:tc\b/.test(tag)) return CELL_START;
  if (tag === '</w:tc>') return CELL_END;
  if (tag === '</w:tr>') return ROW_END;
  if (!tag.endsWith('/>')) return '';
  if (/^<w:tab\b/.test(tag)) return '\t';
  return /^<w:br\b/.test(tag) ? '\n' : '';
}
