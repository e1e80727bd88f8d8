import { open, readFile } from 'node:fs/promises';
import { decodeText } from '#base/text/decode-text.js';
import { nameHeldPictures } from '#shared/markdown/hide-data.js';
import { callDocumentWorker } from '../../writing/documents/call-document-worker.js';
import { isOldOffice, readOldWordText } from './old-word-text.js';
import { isPage, isPageDocument } from './page-document-text.js';
import { extractPdfPages, extractPdfText } from './pdf-text.js';
import { isRtf } from './rtf-text.js';

type ReadText = (bytes: Buffer) => Promise<string | null>;

/** What tells a format by the beginning of a file, whose name tells little, and what reads it. */
const FORMATS: [isFormat: (head: Buffer, name: string) => boolean, read: ReadText][] = [
  [isPdf, extractPdfText],
  [
    (head) => beginsWith(head, 'PK\x03\x04'),
    (bytes) => callDocumentWorker((call) => call('readArchiveText', bytes)),
  ],
  [isOldOffice, readOldWordText],
  [isRtf, readRtfText],
  [isPageDocument, readPage],
];

const HEAD_BYTES = 4096;
/** The largest that can be uploaded, too. */
const MAX_DOCUMENT_BYTES = 100 * 2 ** 20;

/**
 * The words of a file: a text in any encoding, a page, a PDF, a book or a document of an office program. Null when it is
 * none of these; rejects when it is a document that cannot be read.
 */
export async function readDocumentText(bytes: Buffer, name: string): Promise<string | null> {
  const read = findReader(bytes, name) ?? (isPage(name) ? readPage : undefined);
  return read ? read(bytes) : readPlainText(bytes);
}

/** Null for what is no text. */
export function readPlainText(bytes: Buffer): string | null {
  const text = decodeText(bytes);
  return text && nameHeldPictures(text);
}

/** The same, but null also for a plain text, as which a page counts: somebody may be writing it. */
export async function readFormattedText(bytes: Buffer, name: string): Promise<string | null> {
  const read = findReader(bytes, name);
  return read ? read(bytes) : null;
}

/**
 * The same for a file on the disk, of which only a document is read whole. The pages of a PDF are named, so that a reader
 * can say where something stands.
 */
export async function readFormattedFile(path: string): Promise<string | null> {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(HEAD_BYTES), 0, HEAD_BYTES, 0);
    const head = buffer.subarray(0, bytesRead);
    const read = isPdf(head) ? readNamedPages : findReader(head, path);
    if (!read) return null;
    if ((await file.stat()).size > MAX_DOCUMENT_BYTES) throw new Error('The document is too large to read.');
    return await read(await readFile(path));
  } finally {
    await file.close();
  }
}

async function readNamedPages(bytes: Buffer): Promise<string> {
  const pages = await extractPdfPages(bytes);
  if (pages.length === 1 || !pages.some((page) => page.trim())) return pages.join('').trim();
  return pages.map((page, index) => `[Page ${index + 1}]\n${page}`).join('\n\n');
}

/** Given by its path or its bytes. Null when the archive holds no Word document. */
export function readDocxText(source: string | Buffer): Promise<string | null> {
  return callDocumentWorker((call) => call('readDocxText', source));
}

export function readRtfText(bytes: Buffer): Promise<string> {
  return callDocumentWorker((call) => call('readRtfText', bytes));
}

function readPage(bytes: Buffer): Promise<string> {
  return callDocumentWorker((call) => call('readPageDocument', bytes));
}

function findReader(head: Buffer, name: string): ReadText | undefined {
  return FORMATS.find(([isFormat]) => isFormat(head, name))?.[1];
}

function isPdf(head: Buffer): boolean {
  return beginsWith(head, '%PDF-');
}

function beginsWith(head: Buffer, mark: string): boolean {
  return head.toString('latin1', 0, mark.length) === mark;
}
