import { open, readFile } from 'node:fs/promises';
import { decodeText } from '../../../src/backend/base/text/decode-text.js';
import { readDocxText } from './docx-text.js';
import { isMailPage, readMailPageText } from './mail-page-text.js';
import { isOldOffice, readOldWordText } from './old-word-text.js';
import { extractPdfText } from './pdf-text.js';
import { isRtf, readRtfText } from './rtf-text.js';

type ReadText = (bytes: Buffer) => Promise<string | null>;

/** What tells a format by the beginning of a file, and reads it. */
const FORMATS: [isFormat: (head: Buffer) => boolean, read: ReadText][] = [
  [(head) => beginsWith(head, '%PDF-'), extractPdfText],
  [(head) => beginsWith(head, 'PK\x03\x04'), readDocxText],
  [isOldOffice, readOldWordText],
  [isRtf, readRtfText],
  [isMailPage, readMailPageText],
];

const HEAD_BYTES = 4096;
/** The largest that can be uploaded, too. */
const MAX_DOCUMENT_BYTES = 100 * 2 ** 20;

/**
 * The words of a file, be it a text in any encoding, a PDF or a document of Word, whatever it is called. Null when it is
 * none of these; it rejects when one of them cannot be read.
 */
export async function readDocumentText(bytes: Buffer): Promise<string | null> {
  const read = findReader(bytes);
  return read ? read(bytes) : decodeText(bytes);
}

/** The same, but null also for a plain text. */
export async function readFormattedText(bytes: Buffer): Promise<string | null> {
  return (await findReader(bytes)?.(bytes)) ?? null;
}

/** The words of a PDF or a document of Word on the disk, and null for a file of any other kind. */
export async function readDocumentFile(path: string): Promise<string | null> {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(HEAD_BYTES), 0, HEAD_BYTES, 0);
    const read = findReader(buffer.subarray(0, bytesRead));
    if (!read) return null;
    if ((await file.stat()).size > MAX_DOCUMENT_BYTES) throw new Error('The document is too large to read.');
    return read(await readFile(path));
  } finally {
    await file.close();
  }
}

function findReader(head: Buffer): ReadText | undefined {
  return FORMATS.find(([isFormat]) => isFormat(head))?.[1];
}

function beginsWith(head: Buffer, mark: string): boolean {
  return head.toString('latin1', 0, mark.length) === mark;
}
