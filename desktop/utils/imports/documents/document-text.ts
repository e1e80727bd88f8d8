import { open, readFile } from 'node:fs/promises';
import { decodeText } from '#base/text/decode-text.js';
import { readDocxText } from './docx-text.js';
import { isOldOffice, readOldWordText } from './old-word-text.js';
import { isPageDocument, readPageDocument } from './page-document-text.js';
import { extractPdfText } from './pdf-text.js';
import { isRtf, readRtfText } from './rtf-text.js';

type ReadText = (bytes: Buffer) => Promise<string | null>;

/** What tells a format by the beginning of a file, whose name tells little, and what reads it. */
const FORMATS: [isFormat: (head: Buffer, name: string) => boolean, read: ReadText][] = [
  [(head) => beginsWith(head, '%PDF-'), extractPdfText],
  [(head) => beginsWith(head, 'PK\x03\x04'), readDocxText],
  [isOldOffice, readOldWordText],
  [isRtf, readRtfText],
  [isPageDocument, readPageDocument],
];

const HEAD_BYTES = 4096;
/** The largest that can be uploaded, too. */
const MAX_DOCUMENT_BYTES = 100 * 2 ** 20;

/**
 * The words of a file: a text in any encoding, a PDF or a document of Word. Null when it is none of these; rejects when it
 * is a document that cannot be read.
 */
export async function readDocumentText(bytes: Buffer, name: string): Promise<string | null> {
  const read = findReader(bytes, name);
  return read ? read(bytes) : decodeText(bytes);
}

/** The same, but null also for a plain text. */
export async function readFormattedText(bytes: Buffer, name: string): Promise<string | null> {
  const read = findReader(bytes, name);
  return read ? read(bytes) : null;
}

/** The same for a file on the disk, of which only a document is read whole. */
export async function readFormattedFile(path: string): Promise<string | null> {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(HEAD_BYTES), 0, HEAD_BYTES, 0);
    const read = findReader(buffer.subarray(0, bytesRead), path);
    if (!read) return null;
    if ((await file.stat()).size > MAX_DOCUMENT_BYTES) throw new Error('The document is too large to read.');
    return await read(await readFile(path));
  } finally {
    await file.close();
  }
}

function findReader(head: Buffer, name: string): ReadText | undefined {
  return FORMATS.find(([isFormat]) => isFormat(head, name))?.[1];
}

function beginsWith(head: Buffer, mark: string): boolean {
  return head.toString('latin1', 0, mark.length) === mark;
}
