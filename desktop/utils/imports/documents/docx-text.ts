import { buffer } from 'node:stream/consumers';
import { decodeXML } from 'entities';
import { type Entry, fromBufferPromise, openPromise, type ZipFile } from 'yauzl';
import { createWorkSlices } from '#base/processes/work-slices.js';

/** The longest books have a few megabytes here; a few kilobytes of archive can claim gigabytes. */
const MAX_PART_BYTES = 64 * 1024 * 1024;

const DOCUMENT = /\.main\+xml$/;
const NOTES = /\.(?:foot|end)notes\+xml$/;

/**
 * The text of a Word document, given by its path or its bytes: what its readers see, with its notes at the end. Null when
 * the archive holds none.
 */
export async function readDocxText(source: string | Buffer): Promise<string | null> {
  const archive = await openArchive(source);
  try {
    const entries = new Map<string, Entry>();
    for await (const entry of archive.eachEntry()) entries.set(entry.fileNameRaw.toString(), entry);
    const readPart = async (name: string) => readEntry(archive, entries.get(name));

    const types = await readPart('[Content_Types].xml');
    const [name = 'word/document.xml'] = findParts(types ?? '', DOCUMENT);
    const document = await readPart(name);
    if (document === null) return null;
    const notes = await Promise.all(findParts(types ?? '', NOTES).map(readPart));
    return decodeXML(toPlainText(await readSeenText([document, ...notes].join('\n\n'))));
  } finally {
    archive.close();
  }
}

/** Names stay bytes: the library would refuse an archive for a single odd one. */
function openArchive(source: string | Buffer): Promise<ZipFile> {
  const options = { autoClose: false, decodeStrings: false };
  return typeof source === 'string' ? openPromise(source, options) : fromBufferPromise(source, options);
}

async function readEntry(archive: ZipFile, entry: Entry | undefined): Promise<string | null> {
  if (!entry) return null;
  if (entry.uncompressedSize > MAX_PART_BYTES) throw new Error('The document is too large to read.');
  return String(await buffer(await archive.openReadStreamPromise(entry)));
}

/** The parts of a type: programs are free to name them as they like. */
function findParts(types: string, type: RegExp): string[] {
  return [...types.matchAll(/<Override\b[^<>]*>/g)]
    .filter(([tag]) => {
      const contentType = readAttribute(tag, 'ContentType');
      return contentType.includes('word') && type.test(contentType);
    })
    .map(([tag]) => readAttribute(tag, 'PartName').replace(/^\//, ''));
}

function readAttribute(tag: string, name: string): string {
  return new RegExp(`\\b${name}=["']([^"']*)`).exec(tag)?.[1] ?? '';
}

/** Deleted and moved text, field codes, and copies for older programs. */
const HIDDEN = /^<(\/?)(?:w:delText|w:moveFrom|w:instrText|mc:Fallback)\b/;

/** Stand for a table's tags until all is read. No text may hold these characters. */
const CELL_START = '\uFDD0';
const CELL_END = '\uFDD1';
const ROW_END = '\uFDD2';

function toPlainText(text: string): string {
  return (
    text
      .replaceAll(/\uFDD0([^\uFDD0\uFDD1]*)\uFDD1/g, (_, cell: string) => `${joinParagraphs(cell)}\t`)
      .replaceAll(/\t?\uFDD2/g, '\n')
      // What is left belongs to tables with tables in them.
      .replaceAll(/[\uFDD0\uFDD1]/g, '')
      .replaceAll(/\n{3,}/g, '\n\n')
      .trim()
  );
}

async function readSeenText(xml: string): Promise<string> {
  const slices = createWorkSlices();
  const parts: string[] = [];
  let position = 0;
  let hiddenDepth = 0;
  for (const { 0: tag, index } of xml.matchAll(/<[^<>]*>/g)) {
    if (slices.isOver()) await slices.next();
    if (hiddenDepth === 0) parts.push(xml.slice(position, index), readTag(tag));
    position = index + tag.length;
    const hidden = HIDDEN.exec(tag);
    if (hidden && !tag.endsWith('/>')) hiddenDepth = Math.max(0, hiddenDepth + (hidden[1] ? -1 : 1));
  }
  return parts.join('') + xml.slice(position);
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
