/*
 * Turns an uploaded document into text and answers with it as JSON. The file name alone decides
 * which reader gets the bytes; the text is then normalised, checked for its length and cut.
 * Readers that fail and files without text end in a `Refusal`, with 415 for a file that cannot be
 * read as its type and 422 for one that holds too little.
 */
import { Router } from 'express';
import { cutText } from '#shared/texts/cut-text.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { FileSource } from '#shared/writing/writing-sources.js';
import { readDocxText, readPlainText } from '../../../utils/imports/documents/document-text.js';
import { extractPdfText } from '../../../utils/imports/documents/pdf-text.js';
import { Refusal } from '../../../utils/system/http/refusal.js';
import { isPlainText, requireUpload } from './uploads.js';

/**
 * Library documents are cut at this limit too, so both kinds of source have the same greatest
 * length.
 */
export const MAX_SOURCE_LENGTH = 100_000;
const SHORTEST_SOURCE = 20;

const UNSUPPORTED = 'Unsupported file type. Use .txt, .md, .docx, or .pdf.';

/** The text of a document, from which the interface makes a source or a draft. Nothing is stored here. */
export function createFileSourceRoutes() {
  return Router().post('/content/sources/from-file', async (req, res) => {
    const { filename, bytes } = requireUpload(req);
    // Line ends and outer blanks go before anything is measured: 20 characters of blanks count as
    // 0, and 19 real ones are still refused.
    const text = (await readText(filename, bytes)).replaceAll('\r\n', '\n').trim();
    if (text.length < SHORTEST_SOURCE) {
      throw new Refusal(422, 'File parsed but yielded too little text (under 20 chars). Is the file empty?');
    }
    // The length and the flag come from the uncut text: 100,001 characters give `truncated: true`
    // and `originalLength: 100001`.
    res.json({
      title: filename.replace(/\.(?:txt|md|markdown|docx|pdf)$/i, ''),
      content: cutText(text, MAX_SOURCE_LENGTH),
      filename,
      truncated: text.length > MAX_SOURCE_LENGTH,
      originalLength: text.length,
    } satisfies FileSource);
  });
}

async function readText(filename: string, bytes: Buffer): Promise<string> {
  // When the plain text reader gives `null`, a .txt name matches neither check below and ends at
  // the 415.
  const text = isPlainText(filename) ? readPlainText(bytes) : null;
  if (text !== null) return text;
  if (/\.docx$/i.test(filename)) return readWord(bytes);
  if (/\.pdf$/i.test(filename)) return readPdf(bytes);
  throw new Refusal(415, UNSUPPORTED);
}

async function readWord(bytes: Buffer): Promise<string> {
  // What the archive's reader says of a damaged file means nothing to a writer.
  const text = await readDocxText(bytes).catch(() => null);
  // Compared with `null`, so that a readable document without words passes here and is refused as
  // too short, not as damaged.
  if (text === null) {
    throw new Refusal(
      415,
      'Could not find document.xml inside the .docx — file may be corrupted or not a real .docx',
    );
  }
  return text;
}

async function readPdf(bytes: Buffer): Promise<string> {
  const text = await extractPdfText(bytes).catch((error: unknown) => {
    const reason = errorMessage(error) || 'unknown error';
    throw new Refusal(
      415,
      `Failed to extract text from PDF: ${reason}. Verify the file isn't corrupted or password-protected.`,
    );
  });
  // This check stands after the `catch`, so its own 422 is not wrapped into the extraction
  // message.
  if (!text.trim()) {
    throw new Refusal(
      422,
      'PDF parsed but contained no extractable text — likely a scanned / image-only PDF. Run it through OCR first (Adobe Acrobat, ABBYY, or any OCR service) so the text becomes selectable, then re-upload.',
    );
  }
  return text;
}
